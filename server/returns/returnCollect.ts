import type {
  FromDevice,
  ReturnBill as ReturnTask,
  RevokeInCheck,
  RevokeInResult,
} from '../../src/records/saleOut'
import { CodeState } from '../../src/records/trace'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { bookingTime } from '../clock'
import { customerOf, dealersAbove } from '../company/customers'
import { warehouseName, warehouses } from '../company/places'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { page } from '../paging'
import { saleBill } from '../sales/saleBills'
import { badCode, goodsOf, knownCode, refuseNested } from '../scans/checkedCodes'
import { ledger } from '../scans/ledger'
import { billItem } from '../scans/published'
import { type World, worldState } from '../world'
import type { ReturnBill } from './returnBill'
import { returnTasks } from './returnBills'
import { refuseExcess, refuseUnreturnable, takeBackScanned } from './scannedReturns'

/** Checked returns, by task id. */
const checks = worldState<
  Record<string, { codes: string[]; CustomerID: number; WarehouseID: number; BillTime?: string }>
>('returnChecks', () => ({}))

export const returnCollect: Handlers = {
  '/api/Collect/QueryProductStorageRevokeTasks': (query, context) =>
    page(
      returnTasks.offered(context, query.DeviceID).map((bill) => returnTask(context.world, bill)),
      query,
      ['BillNo', 'Customer', 'Contact'],
    ),
  '/api/collect/ProductStorageRevokeTaskMarkSync': returnTasks.mark,
  '/api/collect/ProductStorageRevokeTaskCancleMarkSync': returnTasks.release,
  '/api/Collect/CheckProductStorageRevokeCollectTaskInfo': (task, { world }) => check(world, task),
  '/api/Collect/SubmitProductStorageRevokeCollectTask': (result, context) =>
    takeBack(result, context),
}

/** Returns the entry of a sold code. Throws if it isn't sold, as it can't be returned then. */
export function soldCode(world: World, Code: string) {
  const entry = knownCode(world, Code)
  if (entry.Status !== CodeState.sold) throw badCode(Code, '没有销售记录，不能退货')
  return entry
}

/** Throws if the refund would go to the wrong customer. Dealers above and below the buyer are accepted. */
function refuseOthers(world: World, CustomerID: number, Code: string) {
  const holder = customerOf(world, saleBill(world, ledger(world)[Code].BillNo).SalerID)
  const customer = customerOf(world, CustomerID)
  const chains = [holder, customer].map((one) => [one, ...dealersAbove(world, one)])
  if (!chains[0].includes(customer) && !chains[1].includes(holder))
    throw badCode(Code, `已销售给${holder.SalerName}，不能由${customer.SalerName}退货`)
}

function check(world: World, task: RevokeInCheck): RevokeInResult {
  const { TaskID, Customer, CreateTime } = task
  const CustomerID = returnTasks.find(world, TaskID)?.CustomerID ?? Number(task.CustomerID)
  const coming = new Set<string>()
  for (const { ProductNum, Codes } of task.Products) {
    for (const { Code } of Codes) {
      const entry = soldCode(world, Code)
      if (ProductNum && entry.ProductNum !== Number(ProductNum))
        throw badCode(Code, '不是所选产品的数码')
      if (CustomerID) refuseOthers(world, CustomerID, Code)
      coming.add(Code)
    }
  }
  refuseNested(world, coming)
  returnTasks.refuseBooked(world, TaskID)
  refuseExcess(world, TaskID, [...coming])
  refuseUnreturnable(world, TaskID, [...coming])
  if (!warehouses(world).some(({ ID }) => ID === task.WarehouseID))
    throw new Refusal(-1, '请选择入库库房')
  checks(world)[TaskID] = {
    codes: [...coming],
    CustomerID: Number(task.CustomerID),
    WarehouseID: Number(task.WarehouseID),
    BillTime: bookingTime(CreateTime),
  }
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

/** Books a checked return. Its codes are in stock afterwards, so it can't be booked twice. */
function takeBack({ TaskID, SyncDeviceID }: RevokeInResult & FromDevice, context: MemberContext) {
  const { world } = context
  const checked = checks(world)[TaskID]
  if (!checked) throw new Refusal(-1, '请先核验退货任务')
  const back = checked.codes.find((code) => ledger(world)[code].Status !== CodeState.sold)
  if (back) throw new Refusal(-1, `数码 ${back} 已退货，不能重复提交`)
  takeBackScanned(context, { ...checked, TaskID, device: SyncDeviceID }, checked.codes)
  return null
}

/** Converts a published return to a task for devices. */
const returnTask = (world: World, bill: ReturnBill): ReturnTask => ({
  BillNo: bill.BillNo,
  BillTime: bill.BillTime,
  Customer: customerOf(world, bill.CustomerID).SalerName,
  CustomerID: bill.CustomerID,
  Contact: bill.Contact,
  ContactTel: bill.ContactTel,
  ContactAddress: bill.ContactAddress,
  WarehouseName: warehouseName(world, bill.WarehouseID),
  WarehouseID: bill.WarehouseID,
  StoreRemark: bill.StoreRemark,
  Items: bill.lines.map(({ ProductPackageID, RevokeCount }) => ({
    ...billItem(world, ProductPackageID),
    RevokeCount,
  })),
})
