import type { Handlers } from '../handlers'
import { orderOperations } from './orders'
import { saleOperations } from './sales'

export const trade: Handlers = {
  ...orderOperations,
  ...saleOperations,
}
