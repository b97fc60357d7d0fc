/*
 * Merges five handler maps into one, keyed by path; if two shared a path, the later spread would
 * win.
 */
import type { Handlers } from '../handlers'
import { codeItems } from './items'
import { materialTrace } from './materials'
import { codeOrders } from './orders'
import { codePlans } from './plans'
import { codeSales } from './sales'

export const codeOperations: Handlers = {
  ...codeItems,
  ...codeOrders,
  ...codePlans,
  ...codeSales,
  ...materialTrace,
}
