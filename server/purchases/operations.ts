import type { Handlers } from '../handlers'
import { needOperations } from './needs'
import { purchaseOperations } from './purchaseRecords'
import { purchaseReturnOperations } from './purchaseReturns'
import { supply } from './supply'

/**
 * What the company purchases, and from whom. In `purchases`, each line of a bill is a batch of material.
 * `purchaseRecords` lists them, `purchaseReturns` sends goods back, and `needs` holds what staff ask for.
 */
export const purchases: Handlers = {
  ...needOperations,
  ...purchaseOperations,
  ...purchaseReturnOperations,
  ...supply,
}
