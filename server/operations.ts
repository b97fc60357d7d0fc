import { account, authentication } from './account'
import { administration } from './administration'
import { catalogue } from './catalogue'
import { collect } from './collect'
import { customer } from './customer'
import type { Handlers, Signed, Visit } from './handlers'
import { notices } from './notices'
import { report } from './report'
import { saleOut } from './saleOut'
import { supply } from './supply'
import { trace } from './trace'
import { updates } from './updates'

/** Every area names its operations here. */
const terminal: Handlers = {
  ...account,
  ...administration,
  ...catalogue,
  ...collect,
  ...customer,
  ...notices,
  ...report,
  ...saleOut,
  ...supply,
  ...trace,
}

type Handler<Context> = (request: unknown, context: Context) => unknown

/** Finds operations by their path, whatever its case. */
function finder<Context>(handlers: Handlers<Context>) {
  const byPath = new Map(
    Object.entries(handlers).map(([path, handler]) => [path.toLowerCase(), handler]),
  ) as Map<string, Handler<Context>>
  return (path: string) => byPath.get(path.toLowerCase())
}

export const authenticationOperation = finder<Visit>({ ...authentication, ...updates })
export const terminalOperation = finder<Signed>(terminal)
