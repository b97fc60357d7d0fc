import dayjs from 'dayjs'
import type { Period } from '../../src/records/report'
import type { Handlers } from '../handlers'
import { listPlans, stepsOf } from '../produce/plans'
import { oldStock } from '../stock/report'
import { purchaseAmounts, saleAmounts } from './figures'
import { statistics } from './statistics'

/** Whether a date lies in a period. */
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
  '/api/report/DateSaleAmounts': ({ Type }, { world }) => saleAmounts(world, within(Type)),
  '/api/report/DatePurchaseAmounts': ({ Type }, { world }) => purchaseAmounts(world, within(Type)),
  '/api/report/AppHomeStatistics': ({ Modules }, { world }) => statistics(Modules, world),
  '/api/report/StorageItemExpiringSoon': (_, { world }) =>
    oldStock(world, 'StorageItem', 'expiring'),
  '/api/report/StorageItemExpired': (_, { world }) => oldStock(world, 'StorageItem', 'expired'),
  '/api/report/ProductItemExpired': (_, { world }) => oldStock(world, 'ProductItem', 'expired'),
  '/api/report/ProducePlans': (_, { world }) =>
    listPlans(world)
      .filter(({ PlanStatus }) => PlanStatus === 1 || PlanStatus === 2)
      .map((plan) => {
        const done = stepsOf(plan).filter(({ Status }) => Status)
        const [first, last] = [done[0], done[done.length - 1]]
        const { StepName, Actioner, ActionTime } = last
        const minutes = dayjs(ActionTime).diff(first.ActionTime, 'minute')
        const ActionTimeStr = `${Math.floor(minutes / 60)}小时${minutes % 60}分钟`
        return { ...plan, StepName, Actioner, ActionTimeStr }
      }),
}
