import type { BillItem } from '../../src/records/saleOut'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { devices } from '../company/devices'
import { packageWithProduct } from '../company/products'
import { type MemberContext, Refusal } from '../handlers'
import { assertOwn, isOwn } from '../storedRecords'
import type { World } from '../world'

/** A bill published by the office, whose goods are to be scanned by a device. */
export interface PublishedBill {
  BillNo: string
  /** The organisation that handles the bill, unless a device of another one was assigned. */
  StoreID: number
  /** The device that the bill is meant for; empty for any. */
  SyncDeviceID: string
  /** The device that has taken the bill; empty if none has. */
  holder: string
  /** Devices that still have the task, although the office has withdrawn the bill from them. */
  withdrawnFrom: string[]
  /** Whether the codes have yet to be submitted. */
  isOpen: boolean
}

export const unassigned = () => ({
  SyncDeviceID: '',
  holder: '',
  withdrawnFrom: [] as string[],
  isOpen: true,
})

/** Returns functions by which devices take published bills. Only one device can have each bill. */
export function deviceTasks<Bill extends PublishedBill>(
  word: string,
  all: (world: World) => Bill[],
) {
  const find = (world: World, number: string) => all(world).find(({ BillNo }) => BillNo === number)
  const isHeldByOther = ({ holder }: PublishedBill, device: string) => !!holder && holder !== device
  const isForOther = ({ SyncDeviceID }: PublishedBill, device: string) =>
    !!SyncDeviceID && SyncDeviceID !== device
  /** Whether a device may handle a bill. The office can also assign devices of other organisations. */
  const mayHandle = (bill: PublishedBill, device: string, context: MemberContext) =>
    bill.SyncDeviceID === device || isOwn(bill.StoreID, context)

  function refuseBooked(world: World, BillNo: string) {
    if (find(world, BillNo)?.isOpen === false)
      throw new Refusal(-1, `该${word}已提交，不能重复提交`)
  }

  function open(context: MemberContext, BillNo: string, device = context.device) {
    const bill = find(context.world, BillNo)
    if (!bill) throw new Refusal(-1, `${word}不存在`)
    if (!mayHandle(bill, device, context)) assertOwn(bill.StoreID, context)
    refuseBooked(context.world, BillNo)
    return bill
  }

  function notTaken(context: MemberContext, BillNo: string) {
    const bill = open(context, BillNo)
    if (bill.holder) throw new Refusal(-1, `该${word}已被设备同步，请先清除同步状态`)
    return bill
  }

  return {
    find,
    refuseBooked,

    /** Returns the bills that a device may take or has taken. */
    offered: (context: MemberContext, device = context.device) =>
      all(context.world).filter(
        (bill) =>
          bill.isOpen &&
          mayHandle(bill, device, context) &&
          (bill.holder ? bill.holder === device : !isForOther(bill, device)),
      ),

    mark({ BillNo, DeviceID }: { BillNo: string; DeviceID: string }, context: MemberContext) {
      const bill = open(context, BillNo, DeviceID)
      if (isHeldByOther(bill, DeviceID)) throw new Refusal(-1, `该${word}已被其他设备同步`)
      if (isForOther(bill, DeviceID)) throw new Refusal(-1, `该${word}已指派给其他设备`)
      bill.holder = DeviceID
      bill.withdrawnFrom = bill.withdrawnFrom.filter((other) => other !== DeviceID)
      return null
    },

    /**
     * Frees a bill, because a device gives up its task or the office withdraws it. A device that has already
     * lost the bill doesn't free it from the current holder.
     */
    release({ BillNo }: { BillNo: string }, context: MemberContext) {
      const { world, device } = context
      // Devices may also give up the task of a deleted bill.
      if (!find(world, BillNo)) return null
      const bill = open(context, BillNo)
      const isLost = bill.withdrawnFrom.includes(device)
      bill.withdrawnFrom = bill.withdrawnFrom.filter((other) => other !== device)
      if (isLost) return null
      if (isHeldByOther(bill, device)) bill.withdrawnFrom.push(bill.holder)
      // The bill was meant for another device, which hadn't taken it: now any device may.
      if (!bill.holder && isForOther(bill, device)) bill.SyncDeviceID = ''
      bill.holder = ''
      return null
    },

    /** Assigns a bill to a device. `Cover` must be 1 to replace the device assigned before. */
    assign(
      { BillNo, DeviceID, Cover }: { BillNo: string; DeviceID: string; Cover: 0 | 1 },
      context: MemberContext,
    ) {
      const bill = notTaken(context, BillNo)
      if (!devices(context.world).some((device) => device.DeviceID === DeviceID))
        throw new Refusal(-1, '请选择设备')
      if (bill.SyncDeviceID && !Number(Cover))
        throw new Refusal(-1, `该${word}已指派设备，请刷新后重新指派`)
      bill.SyncDeviceID = DeviceID
      return null
    },

    /** Returns a bill that the office can still change or withdraw. Throws if a device has taken it. */
    notTaken,

    /** Returns the published bill of a task that is about to be booked, if there is one. */
    toBook(world: World, TaskID: string, device: string): Bill | undefined {
      refuseBooked(world, TaskID)
      const bill = find(world, TaskID)
      const isOthers = bill?.holder ? bill.holder !== device : bill && isForOther(bill, device)
      if (isOthers) throw new Refusal(-1, `该${word}由其他设备采集，不能提交`)
      return bill
    },
  }
}

/** Returns the fields that the lines of all published bills have in common. */
export function billItem(world: World, ProductPackageID: string): BillItem {
  const { size, product } = packageWithProduct(world, ProductPackageID)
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
