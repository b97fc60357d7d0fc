import dayjs from 'dayjs'
import type { Period } from '../../src/records/report'
import type { Handlers } from '../handlers'
import { listPlans, stepsOf } from '../produce/plans'
import { oldStock } from '../stock/report'
import { isVisibleTo } from '../storedRecords'
import { purchaseAmounts, saleAmounts } from './figures'
import { statistics } from './statistics'

/** Returns a test for dates in a period. */
function within(period: Period) {
  const today = dayjs()
  const start = {
    今日: today.format('YYYY-MM-DD'),
    昨日: today.subtract(1, 'day').format('YYYY-MM-DD'),
    本月: today.format('YYYY-MM'),
    上月: today.subtract(1, 'month').format('YYYY-MM'),
  }[period]
  return (date: string) => date.startsWith(start)
}

export const report: Handlers = {
  '/api/report/DateSaleAmounts': ({ Type }, context) => saleAmounts(context, within(Type)),
  '/api/report/DatePurchaseAmounts': ({ Type }, context) => purchaseAmounts(context, within(Type)),
  '/api/report/AppHomeStatistics': ({ Modules }, context) => statistics(Modules, context),
  '/api/report/StorageItemExpiringSoon': (_, context) =>
    oldStock(context, 'StorageItem', 'expiring'),
  '/api/report/StorageItemExpired': (_, context) => oldStock(context, 'StorageItem', 'expired'),
  '/api/report/ProductItemExpired': (_, context) => oldStock(context, 'ProductItem', 'expired'),
  '/api/report/ProducePlans': (_, context) =>
    listPlans(context.world)
      .filter(isVisibleTo(context))
      .filter(({ PlanStatus }) => PlanStatus === 1 || PlanStatus === 2)
      .map((plan) => {
        const done = stepsOf(context.world, plan).filter(({ Status }) => Status)
        const [first, last] = [done[0], done[done.length - 1]]
        const { StepName, Actioner, ActionTime } = last
        const minutes = dayjs(ActionTime).diff(first.ActionTime, 'minute')
        const ActionTimeStr = `${Math.floor(minutes / 60)}小时${minutes % 60}分钟`
        return { ...plan, StepName, Actioner, ActionTimeStr }
      }),
}
