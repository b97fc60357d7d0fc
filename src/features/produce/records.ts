import type { Card } from '@/components/card'
import type { ListedDetection, ProductSample } from '@/records/produce'
import { weighedGoods } from '@/utils/amounts/goodsText'
import { ToPackageName } from '@/utils/amounts/packageNames'
import { shownOrg } from '@/utils/organisations'
import { ShowDate } from '@/utils/QLib/text'
import { nameOf } from './plans'

/** Returns the result of a batch's two reports, which is bad if either of them is. */
const resultOf = ({
  FactoryReportResult,
  ThirdPartyReportResult,
}: ListedDetection): Card['state'] =>
  [FactoryReportResult, ThirdPartyReportResult].includes('不合格')
    ? { text: '不合格', tone: 'bad' }
    : { text: FactoryReportResult, tone: 'good' }

export const detection = (report: ListedDetection, output = '生产产量'): Card => ({
  title: nameOf(report),
  state: resultOf(report),
  facts: {
    生产规格: ToPackageName(report.ProductPackageName),
    类型: report.Type,
    品牌: report.Brand,
    [output]: weighedGoods(report.PlanRealOutPut, report),
    生产日期: ShowDate(report.ProductionDate),
    归属组织: shownOrg(report.StoreID),
    备注信息: report.Remark || '暂无',
  },
})

export const sample = (kept: ProductSample): Card => ({
  title: `${kept.Name}(${kept.ProduceBatchNo})`,
  state: { text: `${kept.RetentionCount}${kept.RetentionUnit}`, tone: 'action' },
  facts: {
    生产规格: ToPackageName(kept.ProductPackageName),
    类型: kept.Type,
    品牌: kept.Brand,
    生产日期: ShowDate(kept.ProductionDate) || '--',
    产品有效期: ShowDate(kept.ExpireDate),
    留样有效期: ShowDate(kept.RetentionExpireDate),
    存放位置: kept.Warehouse,
    操作人: kept.Creater,
    归属组织: shownOrg(kept.StoreID),
    备注信息: kept.Remark || '暂无',
  },
})
