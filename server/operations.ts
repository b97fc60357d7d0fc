import type { PageQuery } from '../src/records/operations'
import { account, authentication } from './administration/account'
import { noteAction } from './administration/actionLog'
import { auditOperations } from './administration/audits'
import { equipment } from './administration/equipment'
import { notices } from './administration/notices'
import { companyRecords } from './administration/organisations'
import { people } from './administration/people'
import { administration } from './administration/placesAndDevices'
import { bookOperations } from './books/operations'
import { corrections } from './codes/corrections'
import { codeOperations } from './codes/operations'
import { settings } from './company/settings'
import { customerOperations } from './customers/operations'
import type { CallContext, Handlers, MemberContext } from './handlers'
import { report } from './home/report'
import { money } from './money/operations'
import { isAmong } from './paging'
import { catalogue } from './products/catalogue'
import { pesticides } from './products/pesticides'
import { collect } from './scans/collect'
import { mixedScans } from './scans/mixedScans'
import { visibleOrganisations } from './storedRecords'
import './produce/openingWork'
import { trace } from './codes/trace'
import { produce } from './produce/operations'
import { workmanship } from './products/workmanship'
import { purchases } from './purchases/operations'
import { recallOperations } from './recalls/recallRecords'
import { returns } from './returns/operations'
import { sales } from './sales/operations'
import { auditedOrders } from './sales/orderAudit'
import { auditedApplications } from './stock/applications'
import { stockOperations } from './stock/operations'
import { publicData } from './web/publicData'
import { updates } from './web/updates'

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

export const authenticationOperation = finder<CallContext>({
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
function limitToVisible(path: string, request: unknown, context: MemberContext) {
  const query = request as Partial<PageQuery> & { WarehouseID?: unknown }
  if (!query || !('PageNum' in query || 'PageSize' in query)) return request
  if (settings(context.world).EnableStoreOrg !== '1') return { ...query, StoreID: undefined }
  const own = visibleOrganisations(context)
  // Queries by warehouse show goods of other organisations, so that transfers can be applied for.
  if (!own || query.WarehouseID || common.test(path)) return request
  const isOwnChoice = !!query.StoreID && isAmong(query.StoreID, own)
  return { ...query, StoreID: isOwnChoice ? query.StoreID : own }
}

const operationOf = finder<MemberContext>(terminal)

export function terminalOperation(path: string): Handler<MemberContext> | undefined {
  const operation = operationOf(path)
  if (!operation) return undefined
  return (request, context) => {
    const reply = operation(limitToVisible(path, request, context), context)
    noteAction(path, context)
    return reply
  }
}
