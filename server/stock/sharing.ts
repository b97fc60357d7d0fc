import type { DeductionModel } from '../../src/records/stock'
import { difference } from '../../src/utils/amounts/exact'
import { Refusal } from '../handlers'
import { type Share, type StockLine, total } from './index'

/** A quantity that the user has assigned to a stock line. */
export interface Allotment {
  ID: number
  count: number
  remark?: string
}

/**
 * Chooses the stock lines that a quantity is taken from: those assigned by the user, or else the oldest or
 * first to expire. Throws if they hold too little, or if the user's quantities don't add up.
 */
export function allocate(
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

/** Returns the parts assigned by the user. Throws unless their lines are among `lines` and they add up. */
export function sharesOf(lines: StockLine[], wanted: number, allotted: Allotment[]): Share[] {
  const shares = allotted.map(({ ID, count, remark }) => {
    const line = lines.find((other) => other.ID === Number(ID))
    if (!line) throw new Refusal(-1, `库存 ${ID} 不在所选范围内`)
    if (!(count > 0)) throw new Refusal(-1, '分配数量必须大于0')
    return { line, count, remark }
  })
  if (difference(total(shares.map(({ count }) => count)), wanted) !== 0)
    throw new Refusal(-1, '各批次分配数量之和与单据数量不一致')
  return shares
}
