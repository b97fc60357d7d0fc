import { type Card, party } from '@/components/card'
import type { Toned } from '@/components/Facts.vue'
import { packageText } from '@/features/workmanship/steps'
import type { CheckEquipmentLog } from '@/records/equipment'
import type {
  ProducePlanPickingLog,
  ProductStorageDateSaleLog,
  SubstandardFoodDisposalLog,
} from '@/records/foodReports'
import type { StorageAcceptance, StorageItemLog, StoredMaterial } from '@/records/materialStock'
import type { UsedPackaging } from '@/records/produce'
import type { ReportedOutItem } from '@/records/sales'
import { $c } from '@/utils/amounts/exact'
import { ToPackageName } from '@/utils/amounts/packageNames'
import { FomatFloat, NumFormat } from '@/utils/QLib/numbers'
import { fromJson, ShowDate } from '@/utils/QLib/text'
import { resultOf } from './book'

const material = (item: StoredMaterial) => ({
  title: `${item.ItemName} ${packageText(item)}`,
  type: { 类型: item.ItemType },
})

/** The result of a batch's quality report. Most servers don't send it, as untested goods can't be sold. */
const quality = (result = '合格'): Toned =>
  result ? resultOf(result) : { text: '未登记', tone: 'faint' }

export function acceptedMaterial(log: StorageAcceptance): Card {
  const suppliers = fromJson<{ SupplierName: string }[]>(log.Suppliers, [])
  const { title, type } = material(log)
  return {
    title,
    state: resultOf(log.Desc),
    facts: {
      ...type,
      采购数量: { text: `${log.PurchaseCount}${log.Unit}`, isMain: true },
      采购日期: ShowDate(log.BillTime),
      品牌: log.ItemBrand,
      操作员工: log.Loger,
      供应商: suppliers.map(({ SupplierName }) => SupplierName).join('、') || '--未登记--',
      备注信息: log.StoreRemark || '暂无',
    },
  }
}

const PLACES = 5

export function takenMaterial(log: ProducePlanPickingLog): Card {
  const { title, type } = material(log)
  const count = Math.abs(log.CountChange)
  const weight = $c(count).multiply(log.Weight).value
  return {
    title,
    state: `${FomatFloat(count, PLACES)}${log.Unit}(${FomatFloat(weight, PLACES)}${log.WeightUnit})`,
    facts: {
      ...type,
      领料日期: ShowDate(log.PlanCreateTime),
      采购日期: ShowDate(log.BillTime) || '未登记',
      生产批号: log.PurchaseBatchNo,
      供货厂家: log.Supplier || '未登记',
    },
  }
}

export function usedDisinfectant(log: StorageItemLog): Card {
  const { title, type } = material(log)
  const weight = $c(log.CountChange).multiply(log.Weight).value
  return {
    title,
    state: `${NumFormat(log.CountChange)} ${log.Unit}`,
    facts: {
      ...type,
      归属库房: log.WarehouseName,
      品牌: log.ItemBrand,
      使用计量: `${NumFormat(weight)} ${log.WeightUnit}`,
      操作描述: log.Desc,
      操作员工: log.Loger || '未登记',
      备注信息: log.StoreRemark || '暂无',
    },
  }
}

/** Lists what a plan was packed in. Entries by other programs may lack a brand. */
export const packingText = (JsonContent: string) =>
  fromJson<(Omit<UsedPackaging, 'ItemBrand'> & { ItemBrand?: string | null })[]>(JsonContent, [])
    .map(({ ItemBrand, ItemName, UsedCount, Unit }) => {
      const brand = ItemBrand && ItemBrand !== '-' ? `${ItemBrand} ` : ''
      return `${brand}${ItemName}(${UsedCount}${Unit});`
    })
    .join('')

/** 999 months or more mean that the goods don't expire. */
function shelfLife({ Expire, ExpireUnit }: { Expire: number; ExpireUnit: string }) {
  if (Expire > 998 && ExpireUnit === '月') return '长期'
  return `${Expire}${ExpireUnit === '天' ? '天' : '个月'}`
}

export const shipmentLogCard = (log: ProductStorageDateSaleLog): Card => ({
  title: log.ProductName,
  state: `${log.OutCount}${log.PackageUnit}`,
  facts: {
    生产规格: ToPackageName(log.ProductPackageName),
    品牌: log.ProductBrand || '未配置',
    出库日期: ShowDate(log.OutDate),
    生产批次: log.BatchNo,
    保质期: shelfLife(log),
    出库质检: quality(log.FactoryReportResult),
  },
})

export const soldBatch = (item: ReportedOutItem): Card => ({
  title: item.Name,
  state: `${item.OutCount}${item.PackageUnit}`,
  facts: {
    生产批次: item.BatchNo,
    产品规格: ToPackageName(item.ProductPackageName),
    出厂检测: quality(item.FactoryReportResult),
    承运人: item.Contacter,
    销售日期: ShowDate(item.BillTime),
    保质期: `${item.Expire || 0} ${item.ExpireUnit === '月' ? '个月' : item.ExpireUnit}`,
    操作人: item.Creater,
    客户: party(item.Saler),
    销售地址: item.Address,
  },
})

export const disposedFood = (log: SubstandardFoodDisposalLog): Card => ({
  title: log.ProductName,
  state: log.BatchNo,
  facts: {
    产品规格: ToPackageName(log.ProductPackageName),
    生产产量: `${log.PlanRealOutPut}${log.PackageUnit}`,
    处置人员: log.Actioner,
    问题原因: log.Reson,
    处置方案: log.DisposalPaln,
    处置时间: log.DisposalTime,
    备注信息: log.Remark || '暂无',
    文档附件: !log.DocUrls && '无附件',
  },
})

export const maintenance = (check: CheckEquipmentLog): Card => ({
  title: check.EquipmentName,
  state: resultOf(check.CheckResult),
  facts: {
    设备类型: check.EquipmentType,
    设备型号: check.EquipmentModel || '未登记',
    维检人员: check.Checker,
    维检时间: check.CheckTime,
    责任员工: check.Actioner,
    备注信息: check.Remark || '暂无',
    文档附件: !check.DocUrls && '无文档',
  },
})
