/*
 * Merges the handler tables of the stock modules into one table keyed by request path;
 * openingBills is imported only for what it does on loading.
 */
import type { Handlers } from '../handlers'
import { applications } from './applications'
import { productStock } from './goods'
import { productBills } from './goodsBills'
import { stockLabelScans } from './labels'
import { materialBills } from './materialBills'
import { materialScans } from './materialScans'
import { materialStock } from './materials'
import './openingBills'
import { pickingLists } from './pickings'
import { stockScans } from './scans'

/**
 * If two tables defined the same path, the later spread would win.
 */
export const stockOperations: Handlers = {
  ...applications,
  ...materialBills,
  ...materialScans,
  ...materialStock,
  ...pickingLists,
  ...productBills,
  ...productStock,
  ...stockLabelScans,
  ...stockScans,
}
