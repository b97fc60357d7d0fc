import type { ScannedCode } from '../../src/records/saleOut'
import {
  applicationOfTask,
  type CodesCheckResult,
  type ScannedGoods,
  type ScanTransfer,
} from '../../src/records/stockScans'
import { warehouseName } from '../company/places'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { assertOwn, newNumber } from '../kept'
import { onPallet, refuseNested } from '../scans/checkedCodes'
import { ledger, loadOf, packageOfCode } from '../scans/ledger'
import { type World, worldState } from '../world'
import { applicationOf } from './applications'
import { groups, type Share } from './index'
import { followGoods } from './movedGoods'
import { breakCodes, countCodes, moveCodes, pickCodes, stockedCode } from './scanned'
import { inPackages, packed } from './wares'

/** Codes of the checked packages, by `CheckID`, until they are booked. */
const checks = worldState<Record<number, string[]>>('stockScans', () => ({}))

/** Scanned packages of one size and one stock entry. */
interface Found extends Share {
  ProductPackageID: string
}

function found(world: World, packages: Iterable<string>): Found[] {
  const sizeOf = (code: string) => packageOfCode(world, ledger(world)[code]).ProductPackageID
  return groups([...packages], sizeOf).flatMap((same) =>
    loadOf(world, same).shares.map((share) => ({ ...share, ProductPackageID: sizeOf(same[0]) })),
  )
}

function show(world: World, { line, count, ProductPackageID }: Found): ScannedGoods {
  const { Name, ...size } = packed(world, ProductPackageID)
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

function check(visit: Signed, codes: ScannedCode[]): Numbered {
  const { world } = visit
  followGoods(
    visit,
    codes.map(({ Code }) => Code),
  )
  const packages = new Set(
    codes.flatMap((scanned) => onPallet(world, scanned, stockedCode(visit, scanned.Code))),
  )
  refuseNested(world, packages)
  const CheckID = newNumber(visit)
  checks(world)[CheckID] = [...packages]
  return {
    CheckID,
    Products: groups(found(world, packages), ({ line }) => line.WarehouseID).map((there) => {
      const [{ WarehouseID }] = there.map(({ line }) => line)
      const PlanProducts = there.map((share) => show(world, share))
      return { WarehouseName: warehouseName(world, WarehouseID), PlanProducts }
    }),
  }
}

/** Returns a handler that books the result of a check, but only once. */
const booking =
  <Sent extends { CodesCheckResult: CodesCheckResult }, Reply>(
    book: (visit: Signed, packages: string[], sent: Sent) => Reply,
  ) =>
  (sent: Sent, visit: Signed): Reply => {
    const { CheckID } = sent.CodesCheckResult as Numbered
    const packages = checks(visit.world)[CheckID]
    if (!packages) throw new Refusal(-1, '本次核验结果已提交，请勿重复提交')
    const reply = book(visit, packages, sent)
    delete checks(visit.world)[CheckID]
    return reply
  }

/** Moves scanned packages. Those for an application go to its warehouse, and only once. */
function transferOnce(visit: Signed, packages: string[], sent: ScanTransfer) {
  const BillNo = applicationOfTask(sent.TaskID ?? '')
  const application = BillNo ? applicationOf(visit.world, BillNo) : undefined
  if (application) assertOwn(application.OutStoreID, visit)
  if (application && application.BillStatus !== 1) throw new Refusal(-1, '申请单不在待调拨状态')
  moveCodes(visit, packages, application?.InWarehouseID ?? sent.WarehouseID, sent.Remark ?? '')
  if (application) application.BillStatus = 2
  return null
}

export const stockScans: Handlers = {
  '/api/Collect/CheckProductStorageCodes': ({ Codes }, visit) => check(visit, Codes),
  '/api/Collect/SubmitProductStorageScanCheck': booking(countCodes),
  '/api/Collect/SubmitProductStorageScanBroken': booking((visit, packages, { Remark }) =>
    breakCodes(visit, packages, Remark),
  ),
  '/api/Collect/SubmitProductStorageScanPicking': booking((visit, packages, { Remark }) =>
    pickCodes(visit, packages, Remark),
  ),
  '/api/Collect/SubmitProductStorageScanTransfer': booking(transferOnce),
}
