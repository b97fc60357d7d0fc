import { colouredBySign } from '@/components/card'
import type { Toned } from '@/components/Facts.vue'
import type { Picking } from '@/records/stock'
import { $c } from '@/utils/amounts/exact'
import { costText } from '@/utils/amounts/goodsText'

type StockLogEntry = { Type: string; CountChange: number }

/** Formats an entry of a stock log: the kind of change, in the servers' words, and the amount. */
export function changeOf({ Type, CountChange }: StockLogEntry, text: string): Toned {
  const change = colouredBySign(CountChange, text)
  return { ...change, text: `${Type} ${change.text}` }
}

export function checkResult(line: { SurplusCount: number; CheckCount: number }): Toned {
  if (line.CheckCount > line.SurplusCount) return { text: '盘盈', tone: 'good' }
  if (line.CheckCount < line.SurplusCount) return { text: '盘亏', tone: 'bad' }
  return { text: '盘平' }
}

/** Strikes the count through if the plan was abolished, as everything went back to stock. */
export const pickedCount = ({ Status }: Picking, text: string): Toned | string =>
  Status === -1 ? { text, tone: 'void' } : text

/** Returns the cost of what was used up, whether in production or lost. */
export const pickingCost = ({ SingleAmount, PutCount, LossCount }: Picking) =>
  costText(SingleAmount, $c(PutCount).add(LossCount).value)

/** Leaves out the century and the seconds. */
export const shortTime = (time: string) => time.slice(2, 16)
