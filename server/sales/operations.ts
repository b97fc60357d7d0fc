import type { Handlers } from '../handlers'
import { activationOperations } from './activation'
import { batchSaleOut } from './batchSaleOut'
import { orderAudit } from './orderAudit'
import { orderEntry } from './orderEntry'
import { orderOperations } from './orders'
import { saleOperations } from './saleEntry'
import { saleOut } from './saleOut'
import { saleRecords } from './saleRecords'
import { saleTaskOperations } from './scannedSales'
import { transportOperations } from './transports'

/**
 * What the company sells. Everything that is shown or counted is derived from these records:
 *
 * - `saleBills`: what was sold from which stock, or is still to be scanned by a device. The office enters
 *   sales in `saleEntry`, devices ship in `saleOut` and `batchSaleOut`, which use `scannedSales`. Packs of
 *   bags are sold in `activation`. `returnedGoods` records what is returned, and `saleRecords` lists the
 *   bills.
 * - `orders`: what customers want. What is left to ship follows from the sale bills. Orders are entered and
 *   closed in `orderEntry`, and audited in `orderAudit`.
 */
export const sales: Handlers = {
  ...activationOperations,
  ...batchSaleOut,
  ...orderAudit,
  ...orderEntry,
  ...orderOperations,
  ...saleOperations,
  ...saleOut,
  ...saleRecords,
  ...saleTaskOperations,
  ...transportOperations,
}
