import type { Handlers } from '../handlers'
import { accountOperations } from './accounts'
import { debtOperations } from './debts'
import './opening'

/**
 * The company's money. `settlements` says how every sale, return and purchase was paid, and what is still
 * owed; only `settle` and `refund` move money for bills. `debts` lists those with customers, `accounts`
 * where the money lies.
 */
export const money: Handlers = {
  ...accountOperations,
  ...debtOperations,
}
