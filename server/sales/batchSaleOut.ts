import type { BatchSaleOutLine, OutItem, WaitOutItem } from '../../src/records/saleOut'
import { receivedUnits } from '../../src/utils/amounts/quantity'
import { warehouseName } from '../company/places'
import { measureIn, unitsIn } from '../company/products'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { badCode, knownCode, refuseOthersGoods } from '../scans/checkedCodes'
import { stockLineOf, whyLocked } from '../scans/ledger'
import { isInStock, type Share, type StockLine, stockWhere, takeOut } from '../stock'
import { inPackages, packageInfo } from '../stock/items'
import { reassignMovedCodes } from '../stock/movedGoods'
import { sharesOf } from '../stock/sharing'
import { isOwn } from '../storedRecords'
import { type World, worldState } from '../world'
import { ship } from './scannedSales'

/** Ids of the tasks that have shipped goods by batch. */
const shipped = worldState<string[]>('batchShipments', () => [])

/** Returns the own stock of a package's product, as packages can also be taken out of larger ones. */
function stockFor(context: MemberContext, ProductPackageID: string) {
  const { world } = context
  const { ProductID } = packageInfo(world, ProductPackageID)
  return stockWhere(world, { ItemSource: 'ProductItem' }).filter(
    (line) =>
      isOwn(line.StoreID, context) && packageInfo(world, line.ItemID).ProductID === ProductID,
  )
}

function waiting(world: World, line: StockLine): WaitOutItem {
  const { PackageUnit, PackageWeight } = packageInfo(world, line.ItemID)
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

/** Returns what a line takes from each stock line, converted from packages to smallest units. */
function sharesOfLine(context: MemberContext, line: BatchSaleOutLine): Share[] {
  const { world } = context
  const unitsOf = (count: number, ItemID: string) => receivedUnits(count, measureIn(world, ItemID))
  const stock = stockFor(context, line.ProductPackageID)
  const allotted = (JSON.parse(line.OutItemJson) as OutItem[]).map((item) => ({
    ID: item.StorageID,
    count: unitsOf(item.OutCount, stockLineOf(world, item).ItemID),
    remark: item.OutRemark,
  }))
  return sharesOf(stock, unitsOf(line.CollectCount, line.ProductPackageID), allotted)
}

export const batchSaleOut: Handlers = {
  '/api/Collect/CheckAndQueryWaitOutItems': ({ Code, ProductPackageID }, context) => {
    const { world } = context
    reassignMovedCodes(context, [Code])
    const entry = knownCode(world, Code)
    refuseOthersGoods(context, Code, entry)
    const { BillNo, BatchNo } = stockLineOf(world, entry)
    const stock = stockFor(context, ProductPackageID)
    if (!stock.some(({ ID }) => ID === entry.StorageID)) throw badCode(Code, '不是所选产品的数码')
    const lock = whyLocked(world, entry)
    if (lock) throw badCode(Code, `的批次 ${BatchNo} ${lock}`)
    return stock
      .filter((line) => line.BillNo === BillNo && isInStock(line))
      .map((line) => waiting(world, line))
  },
  '/api/Collect/SubmitProductOutFuzzyCollectTaskInfo': (task, context) => {
    const { world } = context
    if (shipped(world).includes(task.TaskID)) throw new Refusal(-1, '该任务已提交，不能重复提交')
    const parcels = task.Products.map((line) => ({
      ProductPackageID: line.ProductPackageID,
      shares: sharesOfLine(context, line),
    }))
    const shares = parcels.flatMap((parcel) => parcel.shares)
    const { CreateTime: BillTime, SyncDeviceID: device } = task
    const { ID } = ship(context, { ...task, BillTime, device }, parcels, (cause) =>
      takeOut(world, shares, cause),
    )
    shipped(world).push(task.TaskID)
    return ID
  },
}
