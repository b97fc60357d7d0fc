import dayjs from 'dayjs'
import type { Period } from '../src/records/report'
import { ProductPackageName } from '../src/utils/QLib/packages'
import { productPackages, products } from './company/products'
import { staff } from './company/staff'
import { orders, total } from './company/trade'
import type { Handlers } from './handlers'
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

/** The largest package of the product with a name. */
function packageName(world: World, name: string) {
  const product = products(world).find(({ Name }) => Name === name)
  const sizes = productPackages(world).filter(({ ProductID }) => ProductID === product?.ProductID)
  return ProductPackageName(sizes[sizes.length - 1])
}

const steps = ['包装', '冷却', '烘烤', '成型', '配料']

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
  '/api/report/ProducePlans': (_, { world }) => {
    const workers = staff(world).filter(({ RoleNames }) => RoleNames?.includes('生产'))
    const names = new Set(ordersOf('昨日', world).map(({ product }) => product.Name))
    return [...names].slice(0, steps.length).map((ProductName, index) => {
      const start = dayjs().subtract(9 - index, 'hour')
      return {
        ProductName,
        ProductPackageName: packageName(world, ProductName),
        BatchNo: `${start.format('YYYYMMDD')}0${index + 1}`,
        CreateTime: start.format('YYYY-MM-DD HH:mm:ss'),
        Actioner: workers[index].StaffName,
        StepName: steps[index],
        ActionTimeStr: `${8 - index}小时${15 + index * 10}分钟`,
      }
    })
  },
}
