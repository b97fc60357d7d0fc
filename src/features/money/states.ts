import type { Toned } from '@/components/Facts.vue'
import { BillStatus } from '@/utils/QLib/money'

const tones: Record<number, Toned['tone']> = {
  0: 'faint',
  1: 'good',
  2: 'action',
  3: 'warn',
  [-1]: 'void',
  [-2]: 'bad',
}

/** How a bill or a settlement stands. */
export const stateOf = (code: number): Toned => ({ text: BillStatus(code), tone: tones[code] })

/** Whether a device has taken a task, and whether the office has named one for it. */
export const syncState = (
  { IsSyncDevice, SyncDeviceID }: { IsSyncDevice: number; SyncDeviceID: string },
  open?: Toned['open'] | false,
): Toned => ({
  text: `${IsSyncDevice === 0 ? '未同步' : '已同步'}${SyncDeviceID ? ' · 已指派' : ''}`,
  tone: IsSyncDevice === 0 ? 'good' : 'action',
  open: open || undefined,
})

/** For the filters of lists. */
export const billStates = [0, 1, 2, 3, -1, -2].map((value) => ({ name: BillStatus(value), value }))
