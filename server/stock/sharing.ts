import type { DeductionModel } from '../../src/records/stock'
import { Refusal } from '../handlers'
import { type Share, type StockLine, total } from './index'

/** What was shared out by hand, by the ids of the lines. */
export interface Allotment {
  ID: number
  count: number
  remark?: string
}

/**
 * Says which of the lines give up a quantity: those named by hand, or the oldest or first to expire.
 * Refuses what they don't hold and what doesn't add up.
 */
export function shareOut(
  lines: StockLine[],
  wanted: number,
  model: DeductionModel,
  allotted: Allotment[] = [],
): Share[] {
  const there = total(lines.map(({ SurplusCount }) => SurplusCount))
  if (!(wanted > 0)) throw new Refusal(-1, '数量必须大于0')
  if (wanted > there) throw new Refusal(-1, '库存不足')
  if (allotted.length) return sharesOf(lines, wanted, allotted)
  if (model === 'Config' && wanted !== there) throw new Refusal(-1, '请配置出库批次数量')
  const date = model === 'ExpireTime' ? 'ExpireDate' : 'BillTime'
  const shares: Share[] = []
  let rest = wanted
  for (const line of [...lines].sort((one, other) => one[date].localeCompare(other[date]))) {
    const count = Math.min(rest, line.SurplusCount)
    if (count > 0) shares.push({ line, count })
    rest = total([rest, -count])
  }
  return shares
}

/** The lines of an allocation by hand, which must be among the given ones and add up. */
export function sharesOf(lines: StockLine[], wanted: number, allotted: Allotment[]): Share[] {
  const shares = allotted.map(({ ID, count, remark }) => {
    const line = lines.find((other) => other.ID === Number(ID))
    if (!line) throw new Refusal(-1, `库存 ${ID} 不在所选范围内`)
    if (!(count > 0)) throw new Refusal(-1, '分配数量必须大于0')
    return { line, count, remark }
  })
  if (total(shares.map(({ count }) => count)) !== wanted)
    throw new Refusal(-1, '各批次分配数量之和与单据数量不一致')
  return shares
}
