import dayjs from 'dayjs'
import type { FromDevice, ReturnBill, RevokeInCheck, RevokeInResult } from '../src/records/saleOut'
import { CodeState } from '../src/records/trace'
import { ProductPackageName } from '../src/utils/QLib/packages'
import { badCode, goodsOf, knownCode, refuseNested } from './checkedCodes'
import { billNo } from './clock'
import { customers } from './company/customers'
import { goodsStores, warehouses } from './company/places'
import { packageOf } from './company/products'
import { type Handlers, Refusal, type Signed } from './handlers'
import { newNumber } from './kept'
import { ledger } from './ledger'
import { page } from './paging'
import { billItem, forAnyDevice, type Published, published } from './published'
import { takeBackCodes } from './trade/comebacks'
import { type World, worldState } from './world'

/** Packages of the goods that were sold long ago, a bill each: two bags, then their whole carton. */
const wanted: [product: number, level: number, count: number][] = [
  [1003, 1, 2],
  [1003, 2, 1],
]

const returnBills = worldState('returnBills', (world) => {
  const [store] = goodsStores(world)
  return wanted.map(([number, level, RevokeCount], index): ReturnBill & Published => {
    const customer = customers(world)[index * 2]
    return {
      BillNo: billNo('CPTH', index + 1),
      BillTime: dayjs().subtract(index, 'hour').format('YYYY-MM-DD HH:mm:ss'),
      Customer: customer.SalerName,
      CustomerID: customer.ID,
      Contact: customer.Contacter,
      ContactTel: customer.Tel,
      ContactAddress: customer.Address,
      WarehouseName: store.Name,
      WarehouseID: store.ID,
      StoreRemark: index === 0 ? '外包装受潮，入库前请检查' : '',
      Items: [
        { ...billItem(world, packageOf(world, number, level).ProductPackageID), RevokeCount },
      ],
      StoreID: store.StoreID,
      ...forAnyDevice(),
    }
  })
})

const bills = published('退货单', returnBills)

/** The returns that were checked, by their tasks. */
const checks = worldState<Record<string, { codes: string[]; WarehouseID: number }>>(
  'returnChecks',
  () => ({}),
)

export const returns: Handlers = {
  '/api/Collect/QueryProductStorageRevokeTasks': (query, visit) =>
    page(bills.offered(visit, query.DeviceID), query, ['BillNo', 'Customer', 'Contact']),
  '/api/collect/ProductStorageRevokeTaskMarkSync': bills.mark,
  '/api/collect/ProductStorageRevokeTaskCancleMarkSync': bills.release,
  '/api/Collect/CheckProductStorageRevokeCollectTaskInfo': (task, { world }) => check(world, task),
  '/api/Collect/SubmitProductStorageRevokeCollectTask': (result, visit) => takeBack(result, visit),
}

/** Refuses, naming the code, what was never sold: it can't come back. */
export function soldCode(world: World, Code: string) {
  const entry = knownCode(world, Code)
  if (entry.Status !== CodeState.sold) throw badCode(Code, '没有销售记录，不能退货')
  return entry
}

function check(world: World, task: RevokeInCheck): RevokeInResult {
  const { TaskID, Customer, CreateTime } = task
  const coming = new Set<string>()
  for (const { ProductNum, Codes } of task.Products) {
    for (const { Code } of Codes) {
      const entry = soldCode(world, Code)
      if (ProductNum && entry.ProductNum !== Number(ProductNum))
        throw badCode(Code, '不是所选产品的数码')
      coming.add(Code)
    }
  }
  refuseNested(world, coming)
  bills.refuseBooked(world, TaskID)
  if (!warehouses(world).some(({ ID }) => ID === task.WarehouseID))
    throw new Refusal(-1, '请选择入库库房')
  checks(world)[TaskID] = { codes: [...coming], WarehouseID: Number(task.WarehouseID) }
  const Products = goodsOf(world, coming).map(({ product, size, count, batches }) => ({
    ProductBrand: product.Brand,
    ProductName: product.Name,
    ProductPackage: ProductPackageName(size),
    PackageUnit: size.PackageUnit,
    PackageWeight: size.PackageWeight,
    RevokeCount: count,
    PlanCounts: batches.map(({ BatchNo, count }) => ({ BatchNo, Count: count })),
  }))
  return { TaskID, Customer, CreateTime, Products }
}

/** Books what was checked. Its codes are in stock then, so that it can't be booked again. */
function takeBack(
  { TaskID, SyncDeviceID }: RevokeInResult & FromDevice,
  { world, member }: Signed,
) {
  const checked = checks(world)[TaskID]
  if (!checked) throw new Refusal(-1, '请先核验退货任务')
  const back = checked.codes.find((code) => ledger(world)[code].Status !== CodeState.sold)
  if (back) throw new Refusal(-1, `数码 ${back} 已退货，不能重复提交`)
  const bill = bills.toBook(world, TaskID, SyncDeviceID)
  const BillNo = bill ? TaskID : billNo('CPTH', newNumber({ world }))
  const cause = { Desc: '退货入库', BillNo, Loger: member.StaffName }
  takeBackCodes(world, checked.codes, checked.WarehouseID, cause)
  if (bill) bill.isOpen = false
  return null
}
