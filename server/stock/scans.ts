import type { ScannedCode } from '../../src/records/saleOut'
import {
  applicationOfTask,
  type CodesCheckResult,
  type ScannedGoods,
  type ScanTransfer,
} from '../../src/records/stockScans'
import { warehouseName } from '../company/places'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { onPallet, refuseNested } from '../scans/checkedCodes'
import { allContentsOf, ledger, packageOfCode } from '../scans/ledger'
import { assertOwn, newNumber } from '../storedRecords'
import { type World, worldState } from '../world'
import { applicationOf } from './applications'
import { groupBy, type Share } from './index'
import { inPackages, packageInfo } from './items'
import { reassignMovedCodes } from './movedGoods'
import { countCodes, moveCodes, pickCodes, stockedCode, writeOffCodes } from './scanned'

/** Codes of the checked packages, by `CheckID`, until they are booked. */
const checks = worldState<Record<number, string[]>>('stockScans', () => ({}))

/** Scanned packages of one size and one stock line. */
interface Found extends Share {
  ProductPackageID: string
}

function found(world: World, packages: Iterable<string>): Found[] {
  const sizeOf = (code: string) => packageOfCode(world, ledger(world)[code]).ProductPackageID
  return groupBy([...packages], sizeOf).flatMap((same) =>
    allContentsOf(world, same).shares.map((share) => ({
      ...share,
      ProductPackageID: sizeOf(same[0]),
    })),
  )
}

function show(world: World, { line, count, ProductPackageID }: Found): ScannedGoods {
  const { Name, ...size } = packageInfo(world, ProductPackageID)
  return {
    ProductID: size.ProductID,
    ProductName: Name,
    ProductPackageID,
    ProductPackageName: size.ProductPackageName,
    PackageUnit: size.PackageUnit,
    PackageWeight: size.PackageWeight,
    StorageID: line.ID,
    BatchNo: line.BatchNo,
    Count: inPackages(world, ProductPackageID, count),
    SurplusCount: inPackages(world, ProductPackageID, line.SurplusCount),
  }
}

/** Adds an id that only the servers know. Phones send it back with the rest of the result. */
type Numbered = CodesCheckResult & { CheckID: number }

function check(context: MemberContext, codes: ScannedCode[]): Numbered {
  const { world } = context
  reassignMovedCodes(
    context,
    codes.map(({ Code }) => Code),
  )
  const packages = new Set(
    codes.flatMap((scanned) => onPallet(world, scanned, stockedCode(context, scanned.Code))),
  )
  refuseNested(world, packages)
  const CheckID = newNumber(context)
  checks(world)[CheckID] = [...packages]
  return {
    CheckID,
    Products: groupBy(found(world, packages), ({ line }) => line.WarehouseID).map((there) => {
      const [{ WarehouseID }] = there.map(({ line }) => line)
      const PlanProducts = there.map((share) => show(world, share))
      return { WarehouseName: warehouseName(world, WarehouseID), PlanProducts }
    }),
  }
}

/** Returns a handler that books the result of a check, but only once. */
const booking =
  <Sent extends { CodesCheckResult: CodesCheckResult }, Reply>(
    book: (context: MemberContext, packages: string[], sent: Sent) => Reply,
  ) =>
  (sent: Sent, context: MemberContext): Reply => {
    const { CheckID } = sent.CodesCheckResult as Numbered
    const packages = checks(context.world)[CheckID]
    if (!packages) throw new Refusal(-1, '本次核验结果已提交，请勿重复提交')
    const reply = book(context, packages, sent)
    delete checks(context.world)[CheckID]
    return reply
  }

/** Moves scanned packages. Those for an application go to its warehouse, and only once. */
function transferOnce(context: MemberContext, packages: string[], sent: ScanTransfer) {
  const BillNo = applicationOfTask(sent.TaskID ?? '')
  const application = BillNo ? applicationOf(context.world, BillNo) : undefined
  if (application) assertOwn(application.OutStoreID, context)
  if (application && application.BillStatus !== 1) throw new Refusal(-1, '申请单不在待调拨状态')
  moveCodes(context, packages, application?.InWarehouseID ?? sent.WarehouseID, sent.Remark ?? '')
  if (application) application.BillStatus = 2
  return null
}

export const stockScans: Handlers = {
  '/api/Collect/CheckProductStorageCodes': ({ Codes }, context) => check(context, Codes),
  '/api/Collect/SubmitProductStorageScanCheck': booking(countCodes),
  '/api/Collect/SubmitProductStorageScanBroken': booking((context, packages, { Remark }) =>
    writeOffCodes(context, packages, Remark),
  ),
  '/api/Collect/SubmitProductStorageScanPicking': booking((context, packages, { Remark }) =>
    pickCodes(context, packages, Remark),
  ),
  '/api/Collect/SubmitProductStorageScanTransfer': booking(transferOnce),
}
