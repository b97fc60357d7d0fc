import { choose, masked } from '@/screen'
import { store } from '@/store'
import { deviceNameOf } from '../deviceNames'
import { Post, ServerFailure } from '../request'
import { unnoticed } from './evidence'

/** How a bill came to have its goods, as far as the servers tell. */
interface Fulfilment {
  /** What the bill is called, such as 销售单CPXS.1-1. */
  bill: string
  /** Who has shipped the goods, or taken them in. */
  staff: string
  /** The device that has collected the goods; empty when nobody knows. */
  DeviceID: string
}

/** The bills that tasks are made from. Any other device may get such a bill, and fulfil it. */
export interface TaskBills {
  /** Undefined while a bill still waits, and for a task without one. */
  fulfilment(TaskID: string): Promise<Fulfilment | undefined>
  /** Deletes a task with all that is collected for it. */
  giveUp(TaskID: string): Promise<unknown>
}

/** Several names of one kind. */
export const namesOf = (names: string[]) => [...new Set(names.filter(Boolean))].join('、')

const isThisDevice = (DeviceID: string) => DeviceID === store.DeviceInfo.deviceId

/** Whether this user has fulfilled the bill on this device, which several people may use. */
export const isOwn = ({ DeviceID, staff }: Fulfilment) =>
  isThisDevice(DeviceID) && (!staff || staff === store.AccountInfo?.StaffName)

async function deviceName(DeviceID: string) {
  if (!DeviceID) return ''
  if (isThisDevice(DeviceID)) return '本机'
  const device = await Post('/api/Store/QuerySingleStoreCollectDevice', { DeviceID }, unnoticed)
  return device ? deviceNameOf(device) : '未知设备'
}

/** How the bill of a task was fulfilled, in words; undefined while it waits, or when nobody can tell. */
export async function toldFulfilment(
  { bills }: { bills?: TaskBills },
  TaskID: string,
): Promise<string | undefined> {
  try {
    const found = bills && (await masked('核验中...', () => bills.fulfilment(TaskID)))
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

/** Whether the user gives up what was collected for a bill that has its goods already. */
export async function givesUp(told: string): Promise<boolean> {
  const way = await choose({
    title: '单据已完成',
    tone: 'bad',
    message: `${told}。\n本机采集的货物不全在其中，请先核对它们在哪里。\n放弃任务后，采集记录不可恢复。`,
    buttons: ['知道了', '放弃任务'],
    danger: '放弃任务',
  })
  return way === '放弃任务'
}
