import dayjs from 'dayjs'
import type { Period } from '../src/records/report'
import { orders, total } from './company/trade'
import type { Handlers } from './handlers'
import { listPlans, stepsOf } from './produce/plans'
import { statistics } from './statistics'
import { oldStock } from './stock/report'
import type { World } from './world'

function ordersOf(period: Period, world: World) {
  const today = dayjs()
  const start = {
    今日: today.format('YYYY-MM-DD'),
    昨日: today.subtract(1, 'day').format('YYYY-MM-DD'),
    本月: today.format('YYYY-MM'),
    上月: today.subtract(1, 'month').format('YYYY-MM'),
  }[period]
  return orders(world).filter(({ date }) => date.startsWith(start))
}

export const report: Handlers = {
  '/api/report/DateSaleAmounts': ({ Type }, { world }) => {
    const some = ordersOf(Type, world)
    return {
      TotalAmount: total(some, ({ amount }) => amount),
      ProceedsAmount: total(some, ({ received }) => received),
      GrossProfit: total(some, ({ profit }) => profit),
    }
  },
  '/api/report/DatePurchaseAmounts': ({ Type }, { world }) => {
    const some = ordersOf(Type, world)
    return {
      TotalAmount: total(some, ({ cost }) => cost),
      PayAmount: total(some, ({ paid }) => paid),
      StorageCount: new Set(some.map(({ material }) => material)).size,
    }
  },
  '/api/report/AppHomeStatistics': ({ Modules }, { world }) =>
    statistics(Modules, orders(world), world),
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
