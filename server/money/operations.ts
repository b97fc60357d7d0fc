import type { Handlers } from '../handlers'
import { accountOperations } from './accounts'
import { debtOperations } from './debts'
import './opening'

/**
 * The company's money. `settlements` defines how sales, returns and purchases are paid and what is still
 * owed, and is the only place that moves money for bills. `debts` lists debts with customers, `accounts` the
 * money accounts.
 */
export const money: Handlers = {
  ...accountOperations,
  ...debtOperations,
}
