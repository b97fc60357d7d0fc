import type { Card } from '@/components/card'
import type {
  BatchStorageItem,
  StorageAcceptance,
  StorageBreakageBillItem,
  StorageCheckBillItem,
  StorageItemLog,
  StoragePicking,
  StoragePurchaseItem,
  StoragePurchaseRevokeItem,
  StorageTransferBillItem,
  StoredMaterial,
  WarehouseStorageItem,
} from '@/records/materialStock'
import { $c } from '@/utils/amounts/exact'
import { costText } from '@/utils/amounts/goodsText'
import { shownOrg } from '@/utils/organisations'
import { priceText } from '@/utils/QLib/money'
import { NumFormat } from '@/utils/QLib/numbers'
import {
  isTooSmallForPackages,
  StorageItemPackageCountUnit,
  StorageItemPackageName,
} from '@/utils/QLib/packages'
import { ShowDate } from '@/utils/QLib/text'
import { changeOf, checkResult, pickedCount, pickingCost, shortTime } from './card'

export const materialWeight = (count: number, { Weight, WeightUnit }: StoredMaterial) =>
  Weight ? `${NumFormat($c(count).multiply(Weight).value)} ${WeightUnit}` : ''

/** Formats a count of smallest units in the largest package. */
export const countText = (units: number, item: StoredMaterial) =>
  StorageItemPackageCountUnit(units, item) ?? ''

/** Returns the name of a material and how it is packed. */
export const packedMaterial = (item: StoredMaterial) =>
  `${item.ItemName} [${StorageItemPackageName(item)}]`

const material = (item: StoredMaterial) => ({
  规格: StorageItemPackageName(item),
  类型: item.ItemType,
  品牌: item.ItemBrand,
})

export const purchase = (batch: StoragePurchaseItem): Card => ({
  title: batch.BillNo,
  state: countText(batch.PurchaseCount, batch),
  facts: {
    状态: batch.Status === 1 ? { text: '正常', tone: 'good' } : { text: '过期', tone: 'bad' },
    库存序号: batch.ID,
    批次号: batch.BatchNo,
    采购计量: materialWeight(batch.PurchaseCount, batch),
    剩余数量: countText(batch.SurplusCount, batch),
    剩余计量: materialWeight(batch.SurplusCount, batch),
    保质期: `${Number(batch.ExpireMon)} 个月`,
    单价: priceText(batch.SingleAmount, batch.Unit),
    单据日期: ShowDate(batch.BillTime),
    过期日期: ShowDate(batch.ExpireDate),
    备注信息: batch.Remark,
  },
})

const inStock = (title: string, stock: BatchStorageItem | WarehouseStorageItem): Card => ({
  title,
  state: countText(stock.SurplusCount, stock),
  facts: {
    名称: stock.ItemName,
    ...material(stock),
    采购数量: countText(stock.PurchaseCount, stock),
    最早到期: ShowDate(stock.MinExpireDate),
  },
})

export const batchOfMaterial = (batch: BatchStorageItem) => inStock(batch.BatchNo, batch)
export const materialInWarehouse = (stock: WarehouseStorageItem) =>
  inStock(stock.WarehouseName, stock)

export const acceptance = (check: StorageAcceptance): Card => ({
  title: check.ItemName,
  state: check.Desc,
  facts: {
    库存序号: check.StorageID,
    ...material(check),
    采购数量: { text: countText(check.PurchaseCount, check), isMain: true },
    采购计量: materialWeight(check.PurchaseCount, check),
    操作员工: check.Loger,
    操作时间: shortTime(check.AcceptanceTime) || '---',
    关联单号: check.CorrelationBillNo,
    采购批次: check.BatchNo,
    备注信息: check.StoreRemark || '暂无',
  },
})

export const returnedMaterial = (item: StoragePurchaseRevokeItem): Card => ({
  title: item.ItemName,
  state: countText(item.RevokeCount, item),
  facts: {
    库存序号: item.StorageID,
    ...material(item),
    退货计量: materialWeight(item.RevokeCount, item),
    操作时间: shortTime(item.CreateTime) || '---',
    退货单号: item.RevokeBillNo,
    备注信息: item.RevokeRemark || '暂无',
  },
})

export const materialLog = (log: StorageItemLog): Card => ({
  title: log.ItemName,
  state: changeOf(log, countText(log.CountChange, log)),
  facts: {
    ...material(log),
    变更计量: materialWeight(log.CountChange, log),
    库存序号: log.StorageID,
    操作员工: log.Loger,
    操作描述: log.Desc,
    操作时间: log.LogTime,
    归属库房: log.WarehouseName || '暂无',
    关联单号: log.CorrelationBillNo || '暂无',
    备注: log.StoreRemark || '暂无',
    归属组织: shownOrg(log.StoreID),
  },
})

export const checkedMaterial = (line: StorageCheckBillItem): Card => ({
  title: line.ItemName,
  state: checkResult(line),
  facts: {
    ...material(line),
    记录库存: countText(line.SurplusCount, line),
    库存计量: materialWeight(line.SurplusCount, line),
    盘点数量: { text: countText(line.CheckCount, line), isMain: true },
    盘点计量: materialWeight(line.CheckCount, line),
    盘点员工: line.Checker,
    盘点时间: shortTime(line.CreateTime),
    备注信息: line.Remark || '暂无',
  },
})

export const brokenMaterial = (line: StorageBreakageBillItem): Card => ({
  title: line.ItemName,
  state: { text: countText(line.BreakageCount, line), tone: 'bad' },
  facts: {
    ...material(line),
    库存均价: priceText(line.StorageAvgAmount, line.Unit),
    损失金额: costText(line.StorageAvgAmount, line.BreakageCount),
    报损员工: line.Breakager,
    报损时间: shortTime(line.CreateTime),
    备注信息: line.Remark || '暂无',
  },
})

export const transferredMaterial = (line: StorageTransferBillItem): Card => ({
  title: line.ItemName,
  state: countText(line.TransferCount, line),
  facts: {
    ...material(line),
    调出库房: line.OutWarehouseName,
    调入库房: line.InWarehouseName,
    调拨计量: materialWeight(line.TransferCount, line),
    调拨时间: line.CreateTime,
  },
})

export function pickedMaterial(picking: StoragePicking): Card {
  const { PickingCount, PutCount, LossCount, GiveBackCount } = picking
  // If one of them is too small to show in packages, all are shown in smallest units.
  const hasLittle = [PickingCount, PutCount, LossCount, GiveBackCount].some((count) =>
    isTooSmallForPackages(count, picking),
  )
  const counted = hasLittle ? { ...picking, StorageItemLevel: 1 as const } : picking
  return {
    title: picking.ItemName,
    state: pickedCount(picking, countText(PickingCount, counted)),
    facts: {
      领料类型: picking.PickingType,
      ...material(picking),
      领料单价: priceText(picking.SingleAmount, picking.Unit),
      投料: countText(PutCount, counted),
      损耗: countText(LossCount, counted),
      退料: countText(GiveBackCount, counted),
      成本: pickingCost(picking),
      领料时间: picking.PickingTime,
      归属组织: shownOrg(picking.StoreID),
      备注信息: picking.Remark || '暂无',
    },
  }
}
