import type { BillItem } from '../src/records/saleOut'
import { ProductPackageName } from '../src/utils/QLib/packages'
import { devices } from './company/devices'
import { sizeOf } from './company/products'
import { Refusal, type Signed } from './handlers'
import { assertOwn, isOwn } from './kept'
import type { World } from './world'

/** A bill that the office has published, for a device that scans its goods. */
export interface Published {
  BillNo: string
  /** The people and devices of this organisation see to it, unless another device is named. */
  StoreID: number
  /** The device that it is for; empty for any. */
  SyncDeviceID: string
  /** The device that has taken it; empty for none. */
  holder: string
  /** Devices from which the office has taken it back, and which still have its task. */
  former: string[]
  /** Nobody has submitted its codes yet. */
  isOpen: boolean
}

export const forAnyDevice = () => ({
  SyncDeviceID: '',
  holder: '',
  former: [] as string[],
  isOpen: true,
})

/** The handlers by which devices take published bills, each for one device. */
export function published<Bill extends Published>(word: string, all: (world: World) => Bill[]) {
  const find = (world: World, number: string) => all(world).find(({ BillNo }) => BillNo === number)
  const isHeldByOther = ({ holder }: Published, device: string) => !!holder && holder !== device
  const isForOther = ({ SyncDeviceID }: Published, device: string) =>
    !!SyncDeviceID && SyncDeviceID !== device
  /** The office may name a device of another organisation, which sees to the bill then. */
  const isSeenTo = (bill: Published, device: string, visit: Signed) =>
    bill.SyncDeviceID === device || isOwn(bill.StoreID, visit)

  function refuseBooked(world: World, BillNo: string) {
    if (find(world, BillNo)?.isOpen === false)
      throw new Refusal(-1, `该${word}已提交，不能重复提交`)
  }

  function open(visit: Signed, BillNo: string, device = visit.device) {
    const bill = find(visit.world, BillNo)
    if (!bill) throw new Refusal(-1, `${word}不存在`)
    if (!isSeenTo(bill, device, visit)) assertOwn(bill.StoreID, visit)
    refuseBooked(visit.world, BillNo)
    return bill
  }

  function notTaken(visit: Signed, BillNo: string) {
    const bill = open(visit, BillNo)
    if (bill.holder) throw new Refusal(-1, `该${word}已被设备同步，请先清除同步状态`)
    return bill
  }

  return {
    find,
    refuseBooked,

    /** Those that a device may take, or has taken. */
    offered: (visit: Signed, device = visit.device) =>
      all(visit.world).filter(
        (bill) =>
          bill.isOpen &&
          isSeenTo(bill, device, visit) &&
          (bill.holder ? bill.holder === device : !isForOther(bill, device)),
      ),

    mark({ BillNo, DeviceID }: { BillNo: string; DeviceID: string }, visit: Signed) {
      const bill = open(visit, BillNo, DeviceID)
      if (isHeldByOther(bill, DeviceID)) throw new Refusal(-1, `该${word}已被其他设备同步`)
      if (isForOther(bill, DeviceID)) throw new Refusal(-1, `该${word}已指派给其他设备`)
      bill.holder = DeviceID
      bill.former = bill.former.filter((other) => other !== DeviceID)
      return null
    },

    /**
     * Frees a bill: a device gives up its task, or the office takes it back. Who has lost it already
     * frees nobody else's.
     */
    release({ BillNo }: { BillNo: string }, visit: Signed) {
      const { world, device } = visit
      // The device that still has the task of a deleted bill gives it up, too.
      if (!find(world, BillNo)) return null
      const bill = open(visit, BillNo)
      const isLost = bill.former.includes(device)
      bill.former = bill.former.filter((other) => other !== device)
      if (isLost) return null
      if (isHeldByOther(bill, device)) bill.former.push(bill.holder)
      // Nobody had taken it yet: now anybody may.
      if (!bill.holder && isForOther(bill, device)) bill.SyncDeviceID = ''
      bill.holder = ''
      return null
    },

    /** Names the device that a bill is for. `Cover` says that it takes the place of another one. */
    assign(
      { BillNo, DeviceID, Cover }: { BillNo: string; DeviceID: string; Cover: 0 | 1 },
      visit: Signed,
    ) {
      const bill = notTaken(visit, BillNo)
      if (!devices(visit.world).some((device) => device.DeviceID === DeviceID))
        throw new Refusal(-1, '请选择设备')
      if (bill.SyncDeviceID && !Number(Cover))
        throw new Refusal(-1, `该${word}已指派设备，请刷新后重新指派`)
      bill.SyncDeviceID = DeviceID
      return null
    },

    /** A bill that the office may still change or take away. */
    notTaken,

    /** The bill of a task that is about to be booked, if it was made from one. */
    toBook(world: World, TaskID: string, device: string): Bill | undefined {
      refuseBooked(world, TaskID)
      const bill = find(world, TaskID)
      const isOthers = bill?.holder ? bill.holder !== device : bill && isForOther(bill, device)
      if (isOthers) throw new Refusal(-1, `该${word}由其他设备采集，不能提交`)
      return bill
    },
  }
}

/** What every published bill tells of packages of one specification. */
export function billItem(world: World, ProductPackageID: string): BillItem {
  const { size, product } = sizeOf(world, ProductPackageID)
  const { ProductID, Name, Brand, ProductNum } = product
  return {
    ProductID,
    Name,
    Brand,
    ProductNum,
    ProductPackageID,
    ProductPackageName: ProductPackageName(size),
    PackageUnit: size.PackageUnit,
  }
}
