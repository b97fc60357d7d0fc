import type { Handlers } from '../handlers'
import { codeItems } from './items'
import { codeOrders } from './orders'
import { codePlans } from './plans'

export const codeOperations: Handlers = { ...codeItems, ...codeOrders, ...codePlans }
