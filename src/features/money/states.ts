import type { Toned } from '@/components/Facts.vue'
import { statesOf } from '@/components/states'
import { BillStatus } from '@/utils/QLib/money'

/** The states of bills and settlements. */
export const billStates = statesOf({
  0: [BillStatus(0), 'faint'],
  1: [BillStatus(1), 'good'],
  2: [BillStatus(2), 'action'],
  3: [BillStatus(3), 'warn'],
  [-1]: [BillStatus(-1), 'void'],
  [-2]: [BillStatus(-2), 'bad'],
})

/** Tells whether a device has taken a task, and whether the office has assigned it to one. */
export const syncState = (
  { IsSyncDevice, SyncDeviceID }: { IsSyncDevice: number; SyncDeviceID: string },
  open?: Toned['open'] | false,
): Toned => ({
  text: `${IsSyncDevice === 0 ? '未同步' : '已同步'}${SyncDeviceID ? ' · 已指派' : ''}`,
  tone: IsSyncDevice === 0 ? 'good' : 'action',
  open: open || undefined,
})
