import type { Card } from '@/components/card'
import type {
  BatchProductStorageItem,
  ProductItemLog,
  ProductStorageBreakageBillItem,
  ProductStorageCheckBillItem,
  ProductStorageTransferBillItem,
  StoredPackage,
  WarehouseProductStorageItem,
} from '@/records/productStock'
import type { ProductStorageRevokeItem } from '@/records/returnBills'
import type { SaleBillItem } from '@/records/sales'
import type { Picking } from '@/records/stock'
import type { ScannedGoods } from '@/records/stockScans'
import { $c } from '@/utils/amounts/exact'
import {
  costText,
  packageCountText,
  weighedGoods,
  weighedItem,
  weightText,
} from '@/utils/amounts/goodsText'
import { ToPackageName } from '@/utils/amounts/packageNames'
import { ToUrl } from '@/utils/navigation'
import { shownOrg } from '@/utils/organisations'
import { moneyText, priceText } from '@/utils/QLib/money'
import { NumFormat, shownCount } from '@/utils/QLib/numbers'
import { ConvertWeightToLevelPackage } from '@/utils/QLib/packages'
import { ShowDate } from '@/utils/QLib/text'
import { changeOf, checkResult, pickedCount, pickingCost } from './card'
import { brandText } from './wares'

/** Stock is shown with more decimals than the quantities of bills. */
const stockText = (count: number, item: StoredPackage) =>
  weighedGoods(count, item, shownCount(count, 4))

const lineText = (count: number, item: StoredPackage) => weighedGoods(count, item, NumFormat(count))

/** Returns the name of goods with the package in which they are counted. */
export const packedName = ({
  Name,
  ProductPackageName,
}: Pick<StoredPackage, 'Name' | 'ProductPackageName'>) =>
  `${Name} [${ToPackageName(ProductPackageName)}]`

/** Columns for the goods that a bill moves. `count` is the field with the number of packages. */
export const countedPackages = <Count extends string>(head: string, count: Count) => ({
  '产品/规格': packedName,
  [head]: (item: Record<Count, number>) => shownCount(item[count]),
  单位: ({ PackageUnit }: { PackageUnit: string }) => PackageUnit,
})

export const goodsFacts = (item: Pick<StoredPackage, 'ProductPackageName' | 'Type' | 'Brand'>) => ({
  生产规格: ToPackageName(item.ProductPackageName),
  类型: item.Type,
  品牌: item.Brand,
})

const batchStates: Record<string, Card['state']> = {
  1: { text: '正常', tone: 'good' },
  2: { text: '临期', tone: 'warn' },
  0: { text: '过期', tone: 'bad' },
  [-1]: { text: '已召回', tone: 'bad' },
}

export const batchOfProduct = (batch: BatchProductStorageItem): Card => ({
  title: batch.ProduceBatchNo,
  state: stockText(batch.SurplusCount, batch),
  facts: {
    ...goodsFacts(batch),
    批次产量: stockText(batch.PurchaseCount, batch),
    批次状态: batchStates[batch.Status] ?? batch.Status,
    过期时间: ShowDate(batch.MinExpireDate),
  },
})

export const productInWarehouse = (stock: WarehouseProductStorageItem): Card => ({
  title: stock.Warehouse || '暂无',
  state: stockText(stock.SurplusCount, stock),
  facts: {
    ...goodsFacts(stock),
    库房总量: stockText(stock.PurchaseCount, stock),
    最早过期: ShowDate(stock.MinExpireDate),
  },
})

export const productLog = (log: ProductItemLog): Card => ({
  title: log.Name,
  state: changeOf(log, stockText(log.CountChange, log)),
  facts: {
    ...goodsFacts({ ...log, Type: log.ProductType }),
    操作员工: log.Loger,
    操作描述: log.Desc,
    操作时间: log.LogTime,
    归属库房: log.WarehouseName || '暂无',
    关联单号: log.CorrelationBillNo || '暂无',
    归属组织: shownOrg(log.StoreID),
  },
})

export const checkedProduct = (line: ProductStorageCheckBillItem): Card => ({
  title: line.Name,
  state: checkResult(line),
  facts: {
    ...goodsFacts(line),
    记录库存数量: lineText(line.SurplusCount, line),
    盘点库存数量: { text: lineText(line.CheckCount, line), isMain: true },
    货品价值: moneyText(line.TotalCost),
    盘点员工: line.Checker,
    盘点时间: line.CreateTime,
    备注信息: line.Remark || '暂无',
  },
})

export const brokenProduct = (line: ProductStorageBreakageBillItem): Card => ({
  title: line.Name,
  state: { text: lineText(line.BreakageCount, line), tone: 'bad' },
  facts: {
    ...goodsFacts(line),
    记录库存数量: lineText(line.SurplusCount, line),
    库存均价: line.StorageAvgAmount ? priceText(line.StorageAvgAmount, line.PackageUnit) : '暂无',
    损失金额: moneyText(line.TotalCost),
    报损员工: line.Breakager,
    报损时间: line.CreateTime,
    备注信息: line.Remark || '暂无',
  },
})

export const transferredProduct = (line: ProductStorageTransferBillItem): Card => ({
  title: line.Name,
  state: lineText(line.TransferCount, line),
  facts: {
    ...goodsFacts(line),
    调出库房: line.OutWarehouseName,
    调入库房: line.InWarehouseName,
    货品价值: moneyText(line.TotalCost),
    调拨员工: line.Transfer,
    调拨时间: line.CreateTime,
    备注信息: line.Remark || '暂无',
  },
})

export function pickedProduct(picking: Picking): Card {
  const { Unit, Weight, WeightUnit } = picking
  const count = (units: number) => weighedItem(units, picking)
  return {
    title: picking.ItemName,
    state: pickedCount(picking, count(picking.PickingCount)),
    facts: {
      领料方式: picking.PickingType,
      规格: ToPackageName(picking.Specification) || `${Weight}${WeightUnit}/${Unit}`,
      类型: picking.ItemType,
      品牌: brandText(picking.ItemBrand),
      生产投料: count(picking.PutCount),
      损耗: count(picking.LossCount),
      退料: count(picking.GiveBackCount),
      领料单价: priceText(picking.SingleAmount, Unit),
      生产成本: pickingCost(picking),
      领料员工: picking.Pickinger,
      归属组织: shownOrg(picking.StoreID),
      备注信息: picking.Remark || '暂无',
    },
  }
}

export const soldProduct = (line: SaleBillItem): Card => ({
  title: line.BillNo,
  state: packageCountText(line.SaleCount, line),
  facts: {
    ...goodsFacts(line),
    计量:
      line.PackageWeight > 0 &&
      weightText($c(line.SaleCount).multiply(line.PackageWeight).value, line.LiteWeightUnit),
    单价: priceText(line.SingleAmount, line.PackageUnit),
    总价: costText(line.SingleAmount, line.SaleCount),
    备注: line.Remark || '暂无',
  },
})

export const returnedProduct = (line: ProductStorageRevokeItem): Card => ({
  title: line.RevokeBillNo,
  state: packageCountText(line.RevokeCount, line),
  facts: {
    ...goodsFacts(line),
    // Empty for returned goods that aren't on any sale bill.
    销售单号: line.SaleBillNo && {
      text: line.SaleBillNo,
      open: () => ToUrl('/pages/Sale/ProductSaleBillInfo', { BillNo: line.SaleBillNo }),
    },
    退货备注: line.RevokeRemark || '暂无',
  },
})

export function scannedGoods(line: ScannedGoods): Card {
  const { ProductPackageName, PackageWeight, Count } = line
  const count = packageCountText(Count, line)
  return {
    title: `【${line.BatchNo}】${line.ProductName}`,
    state: { text: count, tone: 'action' },
    facts: {
      规格: ToPackageName(ProductPackageName),
      折合: ConvertWeightToLevelPackage(
        ProductPackageName,
        $c(Count).multiply(PackageWeight).value,
        count,
      ),
      库位编号: line.StorageID,
      实时库存: packageCountText(line.SurplusCount, line),
    },
  }
}
