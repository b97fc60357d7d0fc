import type { Handlers } from '../handlers'
import { needOperations } from './needs'
import { purchaseOperations } from './purchaseRecords'
import { purchaseReturnOperations } from './purchaseReturns'
import { supply } from './supply'

/**
 * What the company buys, and from whom. `purchases` says what was bought: each line is a batch of
 * material. `purchaseRecords` lists them, `purchaseReturns` sends goods back, and `needs` says what staff
 * want.
 */
export const purchases: Handlers = {
  ...needOperations,
  ...purchaseOperations,
  ...purchaseReturnOperations,
  ...supply,
}
