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

/** For the filters of lists. */
export const billStates = [0, 1, 2, 3, -1, -2].map((value) => ({ name: BillStatus(value), value }))
