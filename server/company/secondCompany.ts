import { newWorld, type World } from '../world'
import { company, salesOrg } from './organisations'
import { settings } from './settings'
import { passwords, staff } from './staff'

const groups = new WeakMap<World, World>()

/** Returns a company with data of its own, which is divided into organisations. */
export function secondCompany(world: World): World {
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
  for (const member of staff(own)) {
    if (member.Account === 'demo') member.Account = 'jituan'
    else if (member.Account) member.Account = `jituan-${member.Account}`
  }
  // Accountants audit the orders of their own organisation, and 南湖 has no other one who can log in.
  const accountant = staff(own).find(
    ({ RoleNames, CurrentStoreID }) => RoleNames === '财务' && CurrentStoreID === salesOrg,
  )
  if (!accountant) throw new Error('There is no accountant')
  accountant.Account = 'jituan-nanhu'
  passwords(own)[accountant.StaffID] = 'demo'
  return own
}
