import type { Handlers } from '../handlers'
import { debtOperations } from './debts'
import './openingSettlements'
import { orderOperations } from './orders'
import { purchaseOperations } from './purchaseRecords'
import { saleRecords } from './saleRecords'
import { saleOperations } from './sales'

export const trade: Handlers = {
  ...debtOperations,
  ...orderOperations,
  ...purchaseOperations,
  ...saleOperations,
  ...saleRecords,
}
