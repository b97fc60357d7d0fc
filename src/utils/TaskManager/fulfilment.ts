import { choose } from '@/screen'
import { store } from '@/store'
import { deviceNameOf } from '../device/deviceNames'
import { noFeedback, Post, ServerFailure, waitForAnswer } from '../servers/request'

/** Who has collected the goods of a bill, as far as the servers know. */
interface Fulfilment {
  /** The bill's name in messages, such as 销售单CPXS.1-1. */
  bill: string
  /** The person who shipped the goods or took them in. */
  staff: string
  /** The device that collected the goods; empty if unknown. */
  DeviceID: string
}

/** The bills that tasks are made from. Other devices may get the same bill, and fulfil it. */
export interface TaskBills {
  /** Undefined while the bill is waiting, and for tasks without a bill. */
  fulfilment(TaskID: string): Promise<Fulfilment | undefined>
  /** Deletes a task with everything that was collected for it. */
  giveUp(TaskID: string): Promise<unknown>
}

/** Joins names for display, without duplicates. */
export const joinNames = (names: string[]) => [...new Set(names.filter(Boolean))].join('、')

const isThisDevice = (DeviceID: string) => DeviceID === store.DeviceInfo.deviceId

/** Whether this user fulfilled the bill on this device, which several people may share. */
export const isOwn = ({ DeviceID, staff }: Fulfilment) =>
  isThisDevice(DeviceID) && (!staff || staff === store.AccountInfo?.StaffName)

async function deviceName(DeviceID: string) {
  if (!DeviceID) return ''
  if (isThisDevice(DeviceID)) return '本机'
  const device = await Post('/api/Store/QuerySingleStoreCollectDevice', { DeviceID }, noFeedback)
  return device ? deviceNameOf(device) : '未知设备'
}

/** Describes who fulfilled a task's bill. Undefined while it is waiting, or if nobody can tell. */
export async function describeFulfilment(
  { bills }: { bills?: TaskBills },
  TaskID: string,
): Promise<string | undefined> {
  try {
    const found = bills && (await waitForAnswer('核验中...', () => bills.fulfilment(TaskID)))
    if (!found) return undefined
    const { bill, staff, DeviceID } = found
    const device = await deviceName(DeviceID)
    const by = [staff, device && `【${device}】`].filter(Boolean).join('使用')
    return `${bill}已${by && `由${by}`}完成`
  } catch (failure) {
    if (failure instanceof ServerFailure) return undefined
    throw failure
  }
}

/** Asks whether to discard what was collected for a bill that others have fulfilled. */
export async function confirmGivingUp(fulfilment: string): Promise<boolean> {
  const chosen = await choose({
    title: '单据已完成',
    tone: 'bad',
    message: `${fulfilment}。\n请先用【溯源查询】核对本机采集的货物是否都在其中。\n放弃任务后，采集记录不可恢复。`,
    buttons: ['知道了', '放弃任务'],
    danger: '放弃任务',
  })
  return chosen === '放弃任务'
}
