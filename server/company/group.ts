/*
 * Builds a second company world for a given world and keeps it in a `WeakMap`, so that later calls
 * with the same world return the same object. A new one starts from `newWorld()`, after which its
 * company record, settings and staff accounts are changed in place.
 */
import { newWorld, type World } from '../world'
import { company } from './organisations'
import { settings } from './settings'
import { staff } from './staff'

const groups = new WeakMap<World, World>()

/** Returns the second company, which has its own data and is divided into organisations. */
export function group(world: World): World {
  const known = groups.get(world)
  if (known) return known
  const own = newWorld()
  groups.set(world, own)
  Object.assign(company(own), { StoreID: 3001, StoreName: '禾溪谷食品集团' })
  Object.assign(settings(own), {
    EnableDealer: '0',
    EnableStoreOrg: '1',
    StaffMultilevel: '1',
    CodeCollectOutTaskSyncModel: '1',
    CustomerPrepaidDeposit: '1',
    ProductOrderAudit: '1',
    ProductOrderAuditRule: '销售,财务,仓管',
    SaleSettlementOpportunity: '1',
  })
  // Account `demo` becomes `jituan` and account `x` becomes `jituan-x`; an empty account stays
  // empty.
  for (const member of staff(own)) {
    if (member.Account === 'demo') member.Account = 'jituan'
    else if (member.Account) member.Account = `jituan-${member.Account}`
  }
  return own
}
