import dayjs from 'dayjs'
import type { ProductStorageTransferApplyBill } from '../../src/records/productStock'
import { $c } from '../../src/utils/amounts/exact'
import {
  type AuditedBill,
  decide,
  endAudit,
  notifyAuditors,
  startAudit,
} from '../administration/audits'
import { billNo, now } from '../clock'
import { applicationNumbers, batches } from '../company/goods'
import { salesOrg } from '../company/organisations'
import { warehouses } from '../company/places'
import { packagesOf } from '../company/products'
import { staff } from '../company/staff'
import { saleValue } from '../company/trade'
import { type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import { assertOwn, newNumber } from '../storedRecords'
import { type World, worldState } from '../world'
import { total } from './index'
import { packageInfo } from './items'

type Bill = ProductStorageTransferApplyBill
type Item = Bill['Items'][number]

const BillType = 'ProductTransferBill'
/** Roles that audit applications, in the organisation that provides the goods. */
const auditors = ['仓管', '财务']

const asked = [
  { BillStatus: -1, StoreRemark: '新客户首批铺货', counts: [3, 2] },
  { BillStatus: 1, StoreRemark: '周末促销备货', counts: [2, 1] },
  { BillStatus: -2, StoreRemark: '', counts: [60, 40] },
] as const

/** Transfer applications between organisations, newest first. */
const transferApplications = worldState('transferApplications', (world): Bill[] => {
  const [{ WarehouseID }] = batches(world)
  const [from] = warehouses(world).filter(({ ID }) => ID === WarehouseID)
  const [to] = warehouses(world).filter(({ StoreID }) => StoreID === salesOrg)
  const [keeper] = staff(world).filter(({ RoleNames }) => RoleNames === '仓管')
  return asked.map(({ BillStatus, StoreRemark, counts }, index): Bill => {
    const BillNo = applicationNumbers(world)[index]
    const time = dayjs().subtract(index, 'day').subtract(2, 'hour')
    const decided = time.add(1, 'hour').format('YYYY-MM-DD HH:mm:ss')
    const steps = startAudit(world, { BillType, BillNo, StoreID: from.StoreID }, auditors)
    if (BillStatus === 1) for (const step of steps) decide(world, step, keeper, 2, '', decided)
    if (BillStatus === -2)
      decide(world, steps[0], keeper, -1, '库存不足，请减少数量后重新申请', decided)
    const Items = counts.map((count, line) => largest(world, 1001 + line, count))
    return {
      BillNo,
      BillStatus,
      StoreRemark,
      StoreID: to.StoreID,
      Applyer: '欧阳慧敏',
      BillTime: time.format('YYYY-MM-DD HH:mm:ss'),
      OutStoreID: from.StoreID,
      OutWarehouseID: from.ID,
      OutWarehouseName: from.Name,
      InStoreID: to.StoreID,
      InWarehouseID: to.ID,
      InWarehouseName: to.Name,
      Items,
      ...totals(Items),
    }
  })
})

/** Returns an item for some of a product's largest packages. */
function largest(world: World, ProductNum: number, TransferCount: number): Item {
  const [size] = packagesOf(world, ProductNum).slice(-1)
  const item = packageInfo(world, size.ProductPackageID)
  return {
    ...item,
    ProductNum,
    TransferCount,
    ID: newNumber({ world }),
    Remark: '',
    Weight: size.Weight,
    WeightUnit: size.WeightUnit,
    PackageRemark: size.PackageUnit,
    Price: saleValue(item.Type, item.PackageWeight, item.LiteWeightUnit),
  }
}

const totals = (items: Item[]) => ({
  TransferCount: total(items.map(({ TransferCount }) => TransferCount)),
  TransferTotalAmount: total(
    items.map(({ TransferCount, Price }) => $c(TransferCount).multiply(Price).value),
  ),
})

export function applicationOf(world: World, BillNo: string): Bill {
  const bill = transferApplications(world).find((other) => other.BillNo === BillNo)
  if (!bill) throw new Refusal(-1, '调拨申请单不存在')
  return bill
}

export const auditedApplications: AuditedBill = {
  title: '产品调拨申请待处理',
  read(world, BillNo) {
    const { Items: BillItems, ...BillInfo } = applicationOf(world, BillNo)
    return { BillInfo, BillItems }
  },
  change(world, BillNo, edited) {
    if (!edited.length) return
    const bill = applicationOf(world, BillNo)
    const Items = bill.Items.map((item) => {
      const found = edited.find(({ ID }) => ID === item.ID)
      if (!found) throw new Refusal(-1, `缺少【${item.Name}】的审核数量`)
      return { ...item, TransferCount: found.Count, Price: found.Price }
    })
    Object.assign(bill, { Items, ...totals(Items) })
  },
  applyOutcome({ world }, BillNo, outcome) {
    const bill = applicationOf(world, BillNo)
    bill.BillStatus = ({ open: 0, passed: 1, refused: -2 } as const)[outcome]
    if (outcome === 'refused' || bill.TransferCount > 0) return
    // The auditors have left nothing to transfer.
    bill.BillStatus = 2
    endAudit(world, { BillType, BillNo })
  },
}

export const applications: Handlers = {
  '/api/Bill/QueryProductStorageTransferApplyBillsIncludeItems': (query, { world }) => {
    const { BillStatus, OutStoreID } = query
    const found = transferApplications(world).filter(
      (bill) =>
        (BillStatus === undefined || bill.BillStatus === Number(BillStatus)) &&
        (!OutStoreID || bill.OutStoreID === Number(OutStoreID)),
    )
    return page(found, query, ['BillNo', 'Applyer', 'StoreRemark', 'Items'], 'BillTime')
  },
  '/api/Bill/QueryProductStorageTransferApplyBillsIncludeItemsFromBillNo': (
    { BillNo },
    { world },
  ) => applicationOf(world, BillNo),
  '/api/Bill/CreateProductStorageTransferApplyBill': (sent, { world, member }) => {
    const { Items, TotalAmount, ...route } = sent
    const isOwn = (ID: number, StoreID: number) =>
      warehouses(world).some((store) => store.ID === ID && store.StoreID === StoreID)
    if (
      !isOwn(route.OutWarehouseID, route.OutStoreID) ||
      !isOwn(route.InWarehouseID, route.InStoreID)
    )
      throw new Refusal(-1, '库房与组织不符')
    if (route.OutWarehouseID === route.InWarehouseID) throw new Refusal(-1, '调拨库房不能相同')
    if (!Items.length || !Items.every(({ TransferCount }) => TransferCount > 0))
      throw new Refusal(-1, '调拨数量必须大于0')
    const items = Items.map((item) => ({ ...item, ID: newNumber({ world }), Remark: '' }))
    const BillNo = billNo('CPDBSQ', transferApplications(world).length + 1)
    transferApplications(world).unshift({
      BillNo,
      BillStatus: -1,
      StoreRemark: '',
      Applyer: member.StaffName,
      BillTime: now(),
      StoreID: route.InStoreID,
      ...route,
      Items: items,
      ...totals(items),
    })
    const bill = { BillType, BillNo, StoreID: route.OutStoreID } as const
    startAudit(world, bill, auditors)
    notifyAuditors(world, auditedApplications, bill)
    return { BillNo }
  },
  '/api/Bill/ModifyProductStorageTransferApplyBillStatus': ({ BillNo }, context) => {
    const { world } = context
    const bill = applicationOf(world, BillNo)
    assertOwn(bill.InStoreID, context)
    if (bill.BillStatus !== -1) throw new Refusal(-1, '申请单已进入审核，不能撤销')
    bill.BillStatus = -3
    endAudit(world, { BillType, BillNo })
    return null
  },
}
