import type { BillLine } from '@/features/bill/lines'
import { isSameId } from '@/records/ids'
import type { RevokeApplyItem } from '@/records/returnRequests'
import type { SaleBillItem } from '@/records/sales'
import { $c } from '@/utils/amounts/exact'

type Line = BillLine<SaleBillItem>

const isSamePackage = ({ row }: Line, item: RevokeApplyItem) =>
  isSameId(row.ProductPackageID, item.ProductPackageID)

const isSameLine = (line: Line, item: RevokeApplyItem) =>
  isSamePackage(line, item) &&
  Number(line.row.SaleCount) === Number(item.SaleCount) &&
  Number(line.row.SingleAmount) === Number(item.SingleAmount)

/** Reduces what can be returned by what other requests ask for, first in the lines that they name. */
export function reserveGoods(lines: Line[], requested: RevokeApplyItem[]) {
  for (const item of requested) {
    let rest = $c(item.RevokeCount)
    const fitting = [isSameLine, isSamePackage].flatMap((fits) =>
      lines.filter((one) => fits(one, item)),
    )
    for (const line of fitting) {
      const taken = Math.min(rest.value, line.limit ?? 0)
      line.limit = $c(line.limit).subtract(taken).value
      rest = rest.subtract(taken)
    }
  }
}

/**
 * Fills in the lines from a stored request, using each of its items once. If a sale has several lines of one
 * package, count and price tell them apart, unless they are the same.
 */
export function fillStored(lines: Line[], stored: RevokeApplyItem[]) {
  const waiting = new Set(stored)
  const open = new Set(lines)
  for (const fits of [isSameLine, isSamePackage])
    for (const line of open) {
      const item = [...waiting].find((one) => fits(line, one))
      if (!item) continue
      waiting.delete(item)
      open.delete(line)
      const { RevokeCount: count, RevokePrice: price, RevokeRemark: remark } = item
      Object.assign(line, { count, price, remark })
    }
}
