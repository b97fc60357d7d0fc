import { account, authentication } from './account'
import { administration } from './administration'
import { auditOperations } from './audits'
import { batchSaleOut } from './batchSaleOut'
import { catalogue } from './catalogue'
import { codeOperations } from './codes/operations'
import { collect } from './collect'
import { corrections } from './corrections'
import { customer } from './customer'
import { equipment } from './equipment'
import type { Handlers, Signed, Visit } from './handlers'
import { mixedScans } from './mixedScans'
import { money } from './money'
import { notices } from './notices'
import { companyRecords } from './organisations'
import { people } from './people'
import { pesticides } from './pesticides'
import './produce/openingWork'
import { produce } from './produce/operations'
import { publicData } from './publicData'
import { report } from './report'
import { returns } from './returns'
import { saleOut } from './saleOut'
import { auditedApplications } from './stock/applications'
import { stockOperations } from './stock/operations'
import { supply } from './supply'
import { trace } from './trace'
import { trade } from './trade/operations'
import { updates } from './updates'
import { workmanship } from './workmanship'

/** Every area names its operations here. */
const terminal: Handlers = {
  ...account,
  ...administration,
  ...auditOperations({ ProductTransferBill: auditedApplications }),
  ...batchSaleOut,
  ...catalogue,
  ...codeOperations,
  ...collect,
  ...corrections,
  ...customer,
  ...notices,
  ...companyRecords,
  ...equipment,
  ...mixedScans,
  ...money,
  ...people,
  ...pesticides,
  ...produce,
  ...report,
  ...returns,
  ...saleOut,
  ...stockOperations,
  ...supply,
  ...trace,
  ...trade,
  ...workmanship,
}

type Handler<Context> = (request: unknown, context: Context) => unknown

/** Some paths are declared without their first "/", as the app sends them. */
const rooted = (path: string) => path.replace(/^\/?/, '/')

/** Finds operations by their path, whatever its case. */
function finder<Context>(handlers: Handlers<Context>) {
  const byPath = new Map(
    Object.entries(handlers).map(([path, handler]) => [rooted(path).toLowerCase(), handler]),
  ) as Map<string, Handler<Context>>
  return (path: string) => byPath.get(rooted(path).toLowerCase())
}

export const authenticationOperation = finder<Visit>({
  ...authentication,
  ...publicData,
  ...updates,
})
export const terminalOperation = finder<Signed>(terminal)
