import { expect, test } from 'vitest'
import type { NewSaleItem } from '../../src/records/sales'
import { sumOf } from '../../src/utils/amounts/exact'
import { demoCodes } from '../company/goods'
import { packageOf } from '../company/products'
import { stockWhere } from '../stock'
import { dividedCompany, testServers } from '../testing/testServers'

const fields = {
  Contacter: '赵丰',
  Tel: '13900001111',
  Province: '湖北省',
  Address: '江夏区',
  CooperationStatus: '合作',
}

function company() {
  const { world, on } = testServers()
  const post = on('A')
  const add = (SalerName: string, above?: { ID: number; DealerLevel: number }) => {
    const level = (above?.DealerLevel ?? 0) + 1
    post('/api/Customer/CreateCustomer', {
      ...fields,
      SalerName,
      DealerLevel: level,
      PID: above?.ID,
    })
    const [made] = post('/api/Customer/QureyCustomers', { Keyword: SalerName }).ArrayData
    return made
  }
  const held = (CustomerID: number, name: string) =>
    post('/api/Customer/QueryCustomerStorages', { CustomerID, PageSize: 1000 }).ArrayData.find(
      ({ Name }) => Name.endsWith(name),
    )
  return { world, post, add, held }
}

test("a customer is audited once, has one login, and can't be deleted while others depend on it", () => {
  const { post, add } = company()
  const shop = add('丰禾商行')
  expect(shop).toMatchObject({ Status: 0, DealerLevel: 1 })
  const audit = (AuditStatus: 0 | 1) =>
    post('/api/Product/CustomerAudit', { ID: shop.ID, AuditStatus, AuditResult: '资料不全' })
  audit(0)
  post('/api/Customer/ModifyCustomer', { ...shop, Status: 1, SalerName: '丰禾商行' })
  const now = () => post('/api/Customer/QureyCustomers', { Keyword: '丰禾商行' }).ArrayData[0]
  expect(now()).toMatchObject({ Status: 0 })
  audit(1)
  expect(() => audit(0)).toThrow('无需再次审核')

  const branch = add('丰禾二店', shop)
  expect(branch).toMatchObject({ DealerLevel: 2, PID: shop.ID, PSaler: '丰禾商行' })
  expect(() =>
    post('/api/Customer/CreateCustomer', {
      ...fields,
      SalerName: '三店',
      DealerLevel: 3,
      PID: shop.ID,
    }),
  ).toThrow('级别不符')
  expect(() => post('/api/Customer/DelCustomer', { ID: shop.ID })).toThrow('下级经销商')

  const open = (ID: number) =>
    post('/api/product/CreateSalerAccount', { ID, Account: 'HX139', Pwd: '1' })
  open(branch.ID)
  expect(() => open(branch.ID)).toThrow('已开启')
  expect(() => open(shop.ID)).toThrow('已被使用')
  post('/api/Customer/DelCustomer', { ID: branch.ID })
  open(shop.ID)
  expect(post('/api/Customer/QureyCustomers', { PID: shop.ID }).ArrayData).toEqual([])
})

test("goods reach a dealer through the dealers above, and are compared with the dealer's own count", () => {
  const { world, post, add, held } = company()
  const shop = add('丰禾商行')
  const branch = add('丰禾二店', shop)
  const { ProductPackageID } = packageOf(world, 1007, 2)
  const batch = stockWhere(world, { ItemID: ProductPackageID }).find(
    ({ SurplusCount }) => SurplusCount >= 168,
  )
  const sell = (SalerID: number, SaleCount: number) => {
    const OutItemJson = JSON.stringify([
      { StorageID: batch?.ID, OutCount: SaleCount, OutRemark: '' },
    ])
    const Items = [{ ProductPackageID, SaleCount, SingleAmount: 96, OutItemJson } as NewSaleItem]
    post('/api/bill/CreateSaleBill', { SalerID, Items, TotalAmount: SaleCount * 96 } as never)
  }
  sell(shop.ID, 10)
  sell(branch.ID, 4)
  expect(held(shop.ID, '山楂汁')).toMatchObject({ StorageCount: 14, SurplusCount: 10 })
  expect(held(branch.ID, '山楂汁')).toMatchObject({ StorageCount: 4, SurplusCount: 4 })
  const changes = post('/api/Customer/QueryAllCustomerStorageLogs', {}).ArrayData.slice(0, 4)
  expect(changes.map(({ CountChange }) => CountChange).sort((a, b) => a - b)).toEqual([
    -4, 4, 4, 10,
  ])
  expect(() => post('/api/Customer/DelCustomer', { ID: branch.ID })).toThrow('欠款')
})

test('goods that a dealer returns pass through the stock of the dealer above', () => {
  const { post, held } = company()
  const dealers = [1, 2].map(
    (DealerLevel) =>
      post('/api/Customer/QureyCustomers', { DealerLevel, PageSize: 1 }).ArrayData[0],
  )
  const stock = () =>
    dealers.map(({ ID }) => {
      const { StorageCount, SurplusCount } = held(ID, '绿豆饼') ?? {}
      return [StorageCount, SurplusCount]
    })
  expect(stock()).toEqual([
    [5, 1],
    [4, 1],
  ])
  const result = post('/api/Collect/CheckReturnInScanMixCodes', {
    Codes: [{ Code: demoCodes.withDealers[1] }],
  })
  const warehouse = { WarehouseID: 405, WarehouseName: '' }
  post('/api/Collect/SubmitScanMixCodesReturnIn', { ...result, ...warehouse })
  expect(stock()).toEqual([
    [5, 1],
    [4, 0],
  ])
})

test('the totals of customers only include bills that the reader may see', () => {
  const { as } = dividedCompany()
  const seenBy = (account: string) => {
    const { ArrayData } = as(account)('/api/Product/QuerySalers', { PageSize: 1000 })
    return [
      sumOf(ArrayData.map(({ TotalSaleAmount }) => TotalSaleAmount)).value,
      sumOf(ArrayData.map(({ DebtAmount }) => DebtAmount)).value,
    ]
  }
  const [factory, centre, both] = ['caiwu', 'nanhu', 'liangdi'].map(seenBy)
  for (const index of [0, 1]) {
    expect(centre[index]).toBeGreaterThan(0)
    expect(sumOf([factory[index], centre[index]]).value).toBe(both[index])
  }
})
