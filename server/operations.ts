import type { PageQuery } from '../src/records/operations'
import { account, authentication } from './account'
import { noteAction } from './actionLog'
import { administration } from './administration'
import { auditOperations } from './audits'
import { bookOperations } from './books/operations'
import { catalogue } from './catalogue'
import { codeOperations } from './codes/operations'
import { collect } from './collect'
import { settings } from './company/settings'
import { corrections } from './corrections'
import { customerOperations } from './customers/operations'
import { equipment } from './equipment'
import type { Handlers, Signed, Visit } from './handlers'
import { report } from './home/report'
import { seenBy } from './kept'
import { mixedScans } from './mixedScans'
import { money } from './money/operations'
import { notices } from './notices'
import { companyRecords } from './organisations'
import { isAmong } from './paging'
import { people } from './people'
import { pesticides } from './pesticides'
import './produce/openingWork'
import { produce } from './produce/operations'
import { publicData } from './publicData'
import { purchases } from './purchases/operations'
import { recallOperations } from './recalls/recallRecords'
import { returns } from './returns/operations'
import { sales } from './sales/operations'
import { auditedOrders } from './sales/orderAudit'
import { auditedApplications } from './stock/applications'
import { stockOperations } from './stock/operations'
import { trace } from './trace'
import { updates } from './updates'
import { workmanship } from './workmanship'

/** All operations of the terminal server. Every area has to be listed here. */
const terminal: Handlers = {
  ...account,
  ...administration,
  ...auditOperations({
    ProductDemandBill: auditedOrders,
    ProductTransferBill: auditedApplications,
  }),
  ...bookOperations,
  ...catalogue,
  ...codeOperations,
  ...collect,
  ...corrections,
  ...customerOperations,
  ...notices,
  ...companyRecords,
  ...equipment,
  ...mixedScans,
  ...money,
  ...people,
  ...pesticides,
  ...produce,
  ...purchases,
  ...recallOperations,
  ...report,
  ...returns,
  ...sales,
  ...stockOperations,
  ...trace,
  ...workmanship,
}

type Handler<Context> = (request: unknown, context: Context) => unknown

/** Adds the leading "/" that some paths lack, both as declared and as sent by the app. */
const rooted = (path: string) => path.replace(/^\/?/, '/')

/** Returns a function that finds operations by path, ignoring case. */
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

/** Matches paths of records that all organisations see, such as warehouses, staff and applications. */
const common =
  /StoreOrgs|OrgCustomers|Warehouses\b|Staffs|StoreGroups|StoreRoles|Device|Supplier|Workmanships|TransferApply/i

/**
 * Limits list queries to the organisations whose records the member may see. Without organisations, queries
 * aren't limited at all.
 */
function seen(path: string, request: unknown, visit: Signed) {
  const query = request as Partial<PageQuery> & { WarehouseID?: unknown }
  if (!query || !('PageNum' in query || 'PageSize' in query)) return request
  if (settings(visit.world).EnableStoreOrg !== '1') return { ...query, StoreID: undefined }
  const own = seenBy(visit)
  // Queries by warehouse show goods of other organisations, so that transfers can be applied for.
  if (!own || query.WarehouseID || common.test(path)) return request
  const isOwnChoice = !!query.StoreID && isAmong(query.StoreID, own)
  return { ...query, StoreID: isOwnChoice ? query.StoreID : own }
}

const operationOf = finder<Signed>(terminal)

export function terminalOperation(path: string): Handler<Signed> | undefined {
  const operation = operationOf(path)
  if (!operation) return undefined
  return (request, visit) => {
    const reply = operation(seen(path, request, visit), visit)
    noteAction(path, visit)
    return reply
  }
}
