import type { Handlers } from '../handlers'
import { resaleOperations } from './resales'
import { returnCollect } from './returnCollect'
import { returnEntry } from './returnEntry'
import { returnRecords } from './returnRecords'
import { returnRequestOperations } from './returnRequests'
import { saleReturnOperations } from './saleReturns'

/**
 * What customers give back:
 *
 * - `returnRequests`: what they want to send back, and at what price. What they ask for of a sale is kept
 *   for them. `resales` sells it to others.
 * - `returnBills`: what has come back, and into which stock, or waits for a device that scans it. The
 *   office enters them in `returnEntry` and `saleReturns`, devices bring them in `returnCollect` by way of
 *   `scannedReturns`, and `returnRecords` lists them.
 */
export const returns: Handlers = {
  ...resaleOperations,
  ...returnCollect,
  ...returnEntry,
  ...returnRecords,
  ...returnRequestOperations,
  ...saleReturnOperations,
}
