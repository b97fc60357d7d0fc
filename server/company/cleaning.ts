import { daysAgo } from '../clock'

/** Past cleanings, newest first, with the barrels of disinfectant that they used. */
export const cleanings = ['分装车间', '烘焙车间', '更衣室', '清洗间'].map((Area, index) => ({
  Area,
  barrels: 2 + index,
  days: 2 + 5 * index,
}))

export const DISINFECTANT = '食品级酒精'

export const cleaningTime = (days: number) => daysAgo(days, '18:00:00')
