import type { Handlers } from '../handlers'
import { activationOperations } from './activation'
import { debtOperations } from './debts'
import './openingSettlements'
import { needOperations } from './needs'
import { orderAudit } from './orderAudit'
import { orderEntry } from './orderEntry'
import { orderOperations } from './orders'
import { purchaseOperations } from './purchaseRecords'
import { purchaseReturnOperations } from './purchaseReturns'
import { recallOperations } from './recallRecords'
import { resaleOperations } from './resales'
import { returnEntry } from './returnEntry'
import { returnRecords } from './returnRecords'
import { returnRequestOperations } from './returnRequests'
import { saleRecords } from './saleRecords'
import { saleReturnOperations } from './saleReturns'
import { saleOperations } from './sales'
import { saleTaskOperations } from './scannedSales'
import { transportOperations } from './transports'

/**
 * What the company sells and buys, and the money for it. These records say everything; whoever shows or
 * counts something reads them:
 *
 * - `saleBills`: what was sold and from which stock, or waits for a device. The office makes them in
 *   `sales`, devices ship them in `scannedSales`, packs of bags are sold in `activation`, `comebacks` notes
 *   what has come back, and `saleRecords` lists them.
 * - `orders`: what customers want. What waits of it follows from the sale bills. People enter and close
 *   them in `orderEntry`, and audit them in `orderAudit`.
 * - `purchases`: what was bought; each line is a batch of material. `purchaseRecords` lists them,
 *   `purchaseReturns` sends goods back, and `needs` says what staff want.
 * - `returnRequests`: what customers want to send back, and at what price. What they ask for of a sale is
 *   kept for them. `resales` sells it to others.
 * - `returnBills`: what has come back, and into which stock, or waits for a device that scans it. The
 *   office enters them in `returnEntry`, devices bring them in `scannedReturns`, and `returnRecords` lists
 *   them.
 * - `recalls`: batches that are called back. Nobody can sell what is left of them; `recallRecords`
 *   publishes them and notes what customers have given back.
 * - `settlements`: how each of these was paid, and what is still owed. Only `settle` and `refund` move
 *   money for bills. `debts` lists those with customers.
 *
 * `figures` counts for Home, `opening…` holds what was there before.
 */
export const trade: Handlers = {
  ...activationOperations,
  ...debtOperations,
  ...needOperations,
  ...orderAudit,
  ...orderEntry,
  ...orderOperations,
  ...purchaseOperations,
  ...purchaseReturnOperations,
  ...resaleOperations,
  ...returnEntry,
  ...returnRecords,
  ...recallOperations,
  ...returnRequestOperations,
  ...saleOperations,
  ...saleRecords,
  ...saleReturnOperations,
  ...saleTaskOperations,
  ...transportOperations,
}
