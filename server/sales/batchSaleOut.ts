import type { BatchSaleOutLine, OutItem, WaitOutItem } from '../../src/records/saleOut'
import { inUnits } from '../../src/utils/amounts/quantity'
import { warehouseName } from '../company/places'
import { unitsIn } from '../company/products'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { isOwn } from '../kept'
import { badCode, knownCode, refuseOthersGoods } from '../scans/checkedCodes'
import { lineOf, lockOf } from '../scans/ledger'
import { isThere, type Share, type StockLine, stockAt, takeOut } from '../stock'
import { followGoods } from '../stock/movedGoods'
import { sharesOf } from '../stock/sharing'
import { inPackages, packed } from '../stock/wares'
import { type World, worldState } from '../world'
import { ship } from './scannedSales'

/** Ids of the tasks that have shipped goods by batch. */
const shipped = worldState<string[]>('batchShipments', () => [])

/** Returns the own stock of a package's product, as packages can also be taken out of larger ones. */
function stockFor(visit: Signed, ProductPackageID: string) {
  const { world } = visit
  const { ProductID } = packed(world, ProductPackageID)
  return stockAt(world, { ItemSource: 'ProductItem' }).filter(
    (line) => isOwn(line.StoreID, visit) && packed(world, line.ItemID).ProductID === ProductID,
  )
}

function waiting(world: World, line: StockLine): WaitOutItem {
  const { PackageUnit, PackageWeight } = packed(world, line.ItemID)
  return {
    StorageID: line.ID,
    Warehouse: warehouseName(world, line.WarehouseID),
    SurplusCount: inPackages(world, line.ItemID, line.SurplusCount),
    PackageUnit,
    PackageWeight,
    LiteWeight: PackageWeight / unitsIn(world, line.ItemID),
    ProductionDate: line.ProductionDate,
    ExpireDate: line.ExpireDate,
    ProducePlanID: line.BillNo,
    ProduceBatchNo: line.BatchNo,
  }
}

/** Returns what a line takes from each stock entry, converted from packages to smallest units. */
function sharesOfLine(visit: Signed, line: BatchSaleOutLine): Share[] {
  const { world } = visit
  const unitsOf = (count: number, ItemID: string) =>
    inUnits(count, { size: unitsIn(world, ItemID) })
  const stock = stockFor(visit, line.ProductPackageID)
  const allotted = (JSON.parse(line.OutItemJson) as OutItem[]).map((item) => ({
    ID: item.StorageID,
    count: unitsOf(item.OutCount, lineOf(world, item).ItemID),
    remark: item.OutRemark,
  }))
  return sharesOf(stock, unitsOf(line.CollectCount, line.ProductPackageID), allotted)
}

export const batchSaleOut: Handlers = {
  '/api/Collect/CheckAndQueryWaitOutItems': ({ Code, ProductPackageID }, visit) => {
    const { world } = visit
    followGoods(visit, [Code])
    const entry = knownCode(world, Code)
    refuseOthersGoods(visit, Code, entry)
    const { BillNo, BatchNo } = lineOf(world, entry)
    const stock = stockFor(visit, ProductPackageID)
    if (!stock.some(({ ID }) => ID === entry.StorageID)) throw badCode(Code, '不是所选产品的数码')
    const lock = lockOf(world, entry)
    if (lock) throw badCode(Code, `的批次 ${BatchNo} ${lock}`)
    return stock
      .filter((line) => line.BillNo === BillNo && isThere(line))
      .map((line) => waiting(world, line))
  },
  '/api/Collect/SubmitProductOutFuzzyCollectTaskInfo': (task, visit) => {
    const { world } = visit
    if (shipped(world).includes(task.TaskID)) throw new Refusal(-1, '该任务已提交，不能重复提交')
    const parcels = task.Products.map((line) => ({
      ProductPackageID: line.ProductPackageID,
      shares: sharesOfLine(visit, line),
    }))
    const shares = parcels.flatMap((parcel) => parcel.shares)
    const { CreateTime: BillTime, SyncDeviceID: device } = task
    const { ID } = ship(visit, { ...task, BillTime, device }, parcels, (cause) =>
      takeOut(world, shares, cause),
    )
    shipped(world).push(task.TaskID)
    return ID
  },
}
