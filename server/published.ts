import type { BillItem } from '../src/records/saleOut'
import { ProductPackageName } from '../src/utils/QLib/packages'
import { sizeOf } from './company/products'
import { Refusal, type Signed } from './handlers'
import type { World } from './world'

/** A bill that the office has published, for a device that scans its goods. */
export interface Published {
  BillNo: string
  /** The device that it is for; empty for any. */
  SyncDeviceID: string
  /** The device that has taken it; empty for none. */
  holder: string
  /** Nobody has submitted its codes yet. */
  isOpen: boolean
}

export const forAnyDevice = { SyncDeviceID: '', holder: '', isOpen: true }

/** The handlers by which devices take published bills, each for one device. */
export function published<Bill extends Published>(word: string, all: (world: World) => Bill[]) {
  const find = (world: World, number: string) => all(world).find(({ BillNo }) => BillNo === number)
  const isHeldByOther = ({ holder }: Published, device: string) => !!holder && holder !== device
  const isForOther = ({ SyncDeviceID }: Published, device: string) =>
    !!SyncDeviceID && SyncDeviceID !== device

  function refuseBooked(world: World, BillNo: string) {
    if (find(world, BillNo)?.isOpen === false)
      throw new Refusal(-1, `该${word}已提交，不能重复提交`)
  }

  function open(world: World, BillNo: string) {
    const bill = find(world, BillNo)
    if (!bill) throw new Refusal(-1, `${word}不存在`)
    refuseBooked(world, BillNo)
    return bill
  }

  return {
    refuseBooked,

    /** Those that a device may take, or has taken. */
    offered: (world: World, device: string) =>
      all(world).filter(
        (bill) =>
          bill.isOpen && (bill.holder === device || (!bill.holder && !isForOther(bill, device))),
      ),

    mark({ BillNo, DeviceID }: { BillNo: string; DeviceID: string }, { world }: Signed) {
      const bill = open(world, BillNo)
      if (isHeldByOther(bill, DeviceID)) throw new Refusal(-1, `该${word}已被其他设备同步`)
      if (isForOther(bill, DeviceID)) throw new Refusal(-1, `该${word}已指派给其他设备`)
      bill.holder = DeviceID
      return null
    },

    release({ BillNo }: { BillNo: string }, { world, device }: Signed) {
      const bill = open(world, BillNo)
      if (isHeldByOther(bill, device)) throw new Refusal(-1, `该${word}由其他设备采集，不能取消`)
      bill.holder = ''
      return null
    },

    /** The bill of a task that is about to be booked, if it was made from one. */
    toBook(world: World, TaskID: string, device: string): Bill | undefined {
      refuseBooked(world, TaskID)
      const bill = find(world, TaskID)
      if (bill && isHeldByOther(bill, device))
        throw new Refusal(-1, `该${word}由其他设备采集，不能提交`)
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
