import type {
  FromDevice,
  HeldCode,
  SaleOutCheck,
  SaleOutItem,
  SaleOutResult,
  SaleTask,
} from '../../src/records/saleOut'
import { CodeState } from '../../src/records/trace'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { bookingTime } from '../clock'
import { isDisabled } from '../codes/printed'
import { customerOf } from '../company/customers'
import type { LedgerEntry } from '../company/goods'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { page } from '../paging'
import {
  badCode,
  type CheckedGoods,
  goodsOf,
  knownCode,
  onPallet,
  refuseNested,
  refuseOthersGoods,
  whyNotInStock,
} from '../scans/checkedCodes'
import { ledger, releaseCodes, whyLocked } from '../scans/ledger'
import { billItem } from '../scans/published'
import { packageInfo } from '../stock/items'
import { reassignMovedCodes } from '../stock/movedGoods'
import { type World, worldState } from '../world'
import { stillOut } from './returnedGoods'
import type { SaleBill } from './saleBill'
import { saleBill } from './saleBills'
import { parcelsOf, refuseClosed, type ShippedTask, saleTasks, ship } from './scannedSales'

type Recipient = Pick<ShippedTask, 'Contact' | 'ContactTel' | 'ContactAddress'>

/** Codes of the packages that each checked shipment contains, and who gets them, by task id. */
const checks = worldState<Record<string, { codes: string[]; to: Recipient }>>(
  'saleOutChecks',
  () => ({}),
)

export const saleOut: Handlers = {
  '/api/Collect/QueryProductSaleTasks': (query, context) =>
    page(
      saleTasks.offered(context, query.DeviceID).map((bill) => saleTask(context.world, bill)),
      query,
      ['BillNo', 'Saler', 'Contact'],
    ),
  '/api/collect/ProductSaleTaskMarkSync': saleTasks.mark,
  '/api/collect/ProductSaleTaskCancleMarkSync': saleTasks.release,
  '/api/Collect/RealTimeCheckCode': ({ Code }, context) => {
    reassignMovedCodes(context, [Code])
    const { ProductNum } = codeInStock(context, Code)
    return { ProductNum }
  },
  '/api/Collect/CheckProductSaleOutCollectTaskInfo': (task, context) => check(context, task),
  '/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver': (result, context) =>
    shipCodes(result, context),
}

/** Returns the entry of a code in stock. Throws if the company can't sell it, naming the code. */
function codeInStock(context: MemberContext, Code: string): LedgerEntry {
  const { world } = context
  const entry = knownCode(world, Code)
  if (entry.Status === CodeState.sold) {
    if (!stillOut(world, [Code]).length)
      throw badCode(Code, '已登记退货。如可再售，请先在【退货采集】中扫码')
    const { SalerID } = saleBill(world, entry.BillNo)
    throw badCode(Code, `已销售给 ${customerOf(world, SalerID).SalerName}`)
  }
  if (entry.Status !== CodeState.collected) throw badCode(Code, whyNotInStock(entry))
  refuseOthersGoods(context, Code, entry)
  if (isDisabled(world, Code)) throw badCode(Code, '所在的码包已禁用')
  return entry
}

function check(context: MemberContext, task: SaleOutCheck): SaleOutResult {
  const { world } = context
  reassignMovedCodes(
    context,
    task.Products.flatMap(({ Codes }) => Codes.map(({ Code }) => Code)),
  )
  const leaving = new Set<string>()
  const DelaySaleCodes: HeldCode[] = []
  for (const { ProductNum, Codes } of task.Products) {
    for (const scanned of Codes) {
      const { Code } = scanned
      const entry = codeInStock(context, Code)
      if (ProductNum && entry.ProductNum !== Number(ProductNum)) {
        throw badCode(Code, '不是所选产品的数码')
      }
      const lock = whyLocked(world, entry)
      if (lock) {
        DelaySaleCodes.push({ Code, Msg: `批次 ${entry.BatchNo} ${lock}` })
        continue
      }
      for (const code of onPallet(world, scanned, entry)) {
        codeInStock(context, code)
        leaving.add(code)
      }
    }
  }
  refuseNested(world, leaving)
  refuseClosed(world, task.TaskID)
  const { TaskID, Saler, SalerID, CreateTime, Contact, ContactTel, ContactAddress } = task
  checks(world)[TaskID] = { codes: [...leaving], to: { Contact, ContactTel, ContactAddress } }
  return {
    TaskID,
    BillTime: bookingTime(CreateTime),
    Saler,
    SalerID,
    Items: goodsOf(world, leaving).map(itemOf),
    DelaySaleCodes,
  }
}

const itemOf = ({ size, product, count, batches }: CheckedGoods): SaleOutItem => {
  const name = { PackageUnit: size.PackageUnit, ProductPackageName: ProductPackageName(size) }
  const taken = batches.map(({ count: OutCount, ...batch }) => ({ ...batch, OutCount, ...name }))
  return {
    Brand: product.Brand,
    Name: product.Name,
    ...name,
    PackageWeight: size.PackageWeight,
    SaleCount: count,
    OutItemJson: JSON.stringify(taken),
  }
}

/** Books a checked shipment. Its codes have left stock afterwards, so it can't be booked twice. */
function shipCodes(result: SaleOutResult & FromDevice, context: MemberContext): number {
  const { world } = context
  const checked = checks(world)[result.TaskID]
  if (!checked) throw new Refusal(-1, '请先核验出库任务')
  const { codes, to } = checked
  if (!codes.length) throw new Refusal(-1, '没有可以出库的产品，请剔除锁定批次后重新核验')
  const gone = codes.find((code) => ledger(world)[code].Status !== CodeState.collected)
  if (gone) throw new Refusal(-1, `数码 ${gone} 已出库，不能重复提交`)
  return sellCodes(context, { ...result, ...to, device: result.SyncDeviceID }, codes).ID
}

export const sellCodes = (context: MemberContext, task: ShippedTask, codes: string[]) =>
  ship(context, task, parcelsOf(context.world, codes), (cause) =>
    releaseCodes(context.world, codes, CodeState.sold, cause),
  )

/** Converts a published sale to a task for devices. */
const saleTask = (world: World, bill: SaleBill): SaleTask => ({
  BillNo: bill.BillNo,
  BillTime: bill.BillTime,
  Saler: customerOf(world, bill.SalerID).SalerName,
  SalerID: bill.SalerID,
  Contact: bill.Contact,
  ContactTel: bill.ContactTel,
  ContactAddress: bill.ContactAddress,
  StoreRemark: bill.StoreRemark,
  Items: bill.lines.map(({ ProductPackageID, SaleCount, DemandItemID }) => ({
    ...billItem(world, ProductPackageID),
    SaleCount,
    DemandItemID,
    PackageWeight: packageInfo(world, ProductPackageID).PackageWeight,
  })),
})
