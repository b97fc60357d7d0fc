import dayjs from 'dayjs'
import type { Period } from '../../src/records/report'
import type { Handlers } from '../handlers'
import { isSeen } from '../kept'
import { listPlans, stepsOf } from '../produce/plans'
import { oldStock } from '../stock/report'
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
  '/api/report/DateSaleAmounts': ({ Type }, visit) => saleAmounts(visit, within(Type)),
  '/api/report/DatePurchaseAmounts': ({ Type }, visit) => purchaseAmounts(visit, within(Type)),
  '/api/report/AppHomeStatistics': ({ Modules }, visit) => statistics(Modules, visit),
  '/api/report/StorageItemExpiringSoon': (_, visit) => oldStock(visit, 'StorageItem', 'expiring'),
  '/api/report/StorageItemExpired': (_, visit) => oldStock(visit, 'StorageItem', 'expired'),
  '/api/report/ProductItemExpired': (_, visit) => oldStock(visit, 'ProductItem', 'expired'),
  '/api/report/ProducePlans': (_, visit) =>
    listPlans(visit.world)
      .filter(isSeen(visit))
      .filter(({ PlanStatus }) => PlanStatus === 1 || PlanStatus === 2)
      .map((plan) => {
        const done = stepsOf(visit.world, plan).filter(({ Status }) => Status)
        const [first, last] = [done[0], done[done.length - 1]]
        const { StepName, Actioner, ActionTime } = last
        const minutes = dayjs(ActionTime).diff(first.ActionTime, 'minute')
        const ActionTimeStr = `${Math.floor(minutes / 60)}小时${minutes % 60}分钟`
        return { ...plan, StepName, Actioner, ActionTimeStr }
      }),
}
