import type { ProduceDetection } from '../../src/records/produce'
import { FIRST_STOCK_ID, openingBatches } from '../company/goods'
import { groupBy, stockWhere } from '../stock'
import { type World, worldState } from '../world'

/** Returns a quality report of the company's own laboratory. */
export const ownReport = (BatchNo: string, FactoryReportDate: string, isBad = false) => ({
  FactoryReportNo: `ZJ${BatchNo}`,
  FactoryReportDate,
  FactoryReportResult: isBad ? '不合格' : '合格',
  FactoryReportDocs: '',
  ThirdPartyReportNo: '',
  ThirdPartyName: '',
  ThirdPartyReportDate: '0001-01-01 00:00:00',
  ThirdPartyReportResult: '',
  ThirdPartyReportDocs: '',
  Remark: '',
})

/** Quality reports of batches. All opening goods have one. */
export const detections = worldState<ProduceDetection[]>('detections', (world) =>
  groupBy(stockWhere(world, { ItemSource: 'ProductItem' }), ({ BillNo }) => BillNo).map(
    ([{ ID, BillNo, BatchNo, BillTime }], index) => ({
      ID: 1 + index,
      ProducePlanID: BillNo,
      ...ownReport(BatchNo, BillTime, openingBatches[ID - FIRST_STOCK_ID]?.isBad),
    }),
  ),
)

/** Returns the result of a batch's quality report; empty if there is none. */
export const qualityOf = (world: World, plan: string) =>
  detections(world).find(({ ProducePlanID }) => ProducePlanID === plan)?.FactoryReportResult ?? ''

export const hasFailed = (world: World, plan: string) => qualityOf(world, plan) === '不合格'
