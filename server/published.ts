import type { BillItem } from '../src/records/saleOut'
import { ProductPackageName } from '../src/utils/QLib/packages'
import { packageOf, productOf } from './company/products'
import { Refusal, type Signed } from './handlers'
import { type World, worldState } from './world'

interface Published<Bill> {
  bill: Bill
  /** The device that has taken it. */
  holder?: string
  isBooked?: boolean
}

/** The handlers by which devices take the bills that the office has published, each for one device. */
export function published<Bill extends { BillNo: string }>(
  name: string,
  word: string,
  make: (world: World) => Bill[],
) {
  const all = worldState(name, (world) => make(world).map((bill): Published<Bill> => ({ bill })))
  const find = (world: World, BillNo: string) =>
    all(world).find(({ bill }) => bill.BillNo === BillNo)
  const isHeldByOther = ({ holder }: Published<Bill>, device: string) =>
    holder !== undefined && holder !== device

  function refuseBooked(world: World, BillNo: string) {
    if (find(world, BillNo)?.isBooked) throw new Refusal(-1, `该${word}已提交，不能重复提交`)
  }

  function open(world: World, BillNo: string) {
    const entry = find(world, BillNo)
    if (!entry) throw new Refusal(-1, `${word}不存在`)
    refuseBooked(world, BillNo)
    return entry
  }

  return {
    refuseBooked,

    /** A bill whose goods nobody has collected yet. */
    waiting(world: World, BillNo: string): Bill | undefined {
      const entry = find(world, BillNo)
      return entry?.isBooked ? undefined : entry?.bill
    },

    /** Those that a device may take, or has taken. */
    offered: (world: World, device: string) =>
      all(world)
        .filter((entry) => !entry.isBooked && !isHeldByOther(entry, device))
        .map(({ bill }) => bill),

    mark({ BillNo, DeviceID }: { BillNo: string; DeviceID: string }, { world }: Signed) {
      const entry = open(world, BillNo)
      if (isHeldByOther(entry, DeviceID)) throw new Refusal(-1, `该${word}已被其他设备同步`)
      entry.holder = DeviceID
      return null
    },

    release({ BillNo }: { BillNo: string }, { world, device }: Signed) {
      const entry = open(world, BillNo)
      if (isHeldByOther(entry, device)) throw new Refusal(-1, `该${word}由其他设备采集，不能取消`)
      entry.holder = undefined
      return null
    },

    /** The bill of a task that is about to be booked, if it was made from one. */
    toBook(world: World, TaskID: string, device: string) {
      refuseBooked(world, TaskID)
      const entry = find(world, TaskID)
      if (entry && isHeldByOther(entry, device))
        throw new Refusal(-1, `该${word}由其他设备采集，不能提交`)
      return entry
    },
  }
}

/** What every published bill tells of packages of one specification. */
export function billItem(world: World, ProductNum: number, level: number): BillItem {
  const { ProductID, Name, Brand } = productOf(world, ProductNum)
  const size = packageOf(world, ProductNum, level)
  return {
    ProductID,
    Name,
    Brand,
    ProductNum,
    ProductPackageID: size.ProductPackageID,
    ProductPackageName: ProductPackageName(size),
    PackageUnit: size.PackageUnit,
  }
}
