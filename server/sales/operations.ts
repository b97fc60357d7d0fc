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
 * What the company sells. These records say everything; whoever shows or counts something reads them:
 *
 * - `saleBills`: what was sold and from which stock, or waits for a device. The office makes them in
 *   `saleEntry`, devices ship them in `saleOut` and `batchSaleOut` by way of `scannedSales`, packs of bags
 *   are sold in `activation`, `comebacks` notes what has come back, and `saleRecords` lists them.
 * - `orders`: what customers want. What waits of it follows from the sale bills. People enter and close
 *   them in `orderEntry`, and audit them in `orderAudit`.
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
