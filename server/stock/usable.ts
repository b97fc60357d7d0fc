import { now } from '../clock'
import { isLocked } from '../ledger'
import { purchaseLine } from '../purchases/purchases'
import type { World } from '../world'
import type { StockLine } from './line'

/** Whether anybody may use it: not what is too old, has failed its acceptance or is kept from sale. */
export const isUsable = (world: World) => (line: StockLine) =>
  (!line.ExpireDate || line.ExpireDate > now()) &&
  (line.ItemSource === 'ProductItem'
    ? !isLocked(world, { StorageID: line.ID })
    : purchaseLine(world, line)?.AcceptanceStatus !== -1)
