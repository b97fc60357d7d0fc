import { now } from '../clock'
import { purchaseLine } from '../purchases/purchases'
import { whyLocked } from '../scans/ledger'
import type { World } from '../world'
import type { StockLine } from './line'

/** Returns why stock can't be used: it has expired, failed its acceptance or is locked. Empty if it can. */
export function whyUnusable(world: World, line: StockLine): string {
  if (line.ExpireDate && line.ExpireDate <= now()) return '已过期，不能领用'
  if (line.ItemSource === 'ProductItem') return whyLocked(world, { StorageID: line.ID })
  return purchaseLine(world, line)?.AcceptanceStatus === -1 ? '验收未通过，不能领用' : ''
}

export const isUsable = (world: World) => (line: StockLine) => whyUnusable(world, line) === ''
