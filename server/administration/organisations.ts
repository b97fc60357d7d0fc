import type { OrgCustomer } from '../../src/records/organisations'
import { listedCustomers } from '../company/customers'
import { company, organisations } from '../company/organisations'
import { staff } from '../company/staff'
import { type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import { newNumber, recordHandlers } from '../storedRecords'
import { type World, worldState } from '../world'

const organisation = recordHandlers(organisations, 'StoreID', { StoreID: newNumber })

/** Ids of the dealers that are linked individually to an organisation, by the organisation's id. */
const links = worldState<Record<number | string, number[]>>('dealerLinks', () => ({}))

function dealersOf(OrgID: number, world: World): OrgCustomer[] {
  const areas = organisations(world).find(({ StoreID }) => StoreID === OrgID)?.OrgSaleAreas ?? ''
  const sellers = staff(world).filter(({ OrgIDs }) => OrgIDs.includes(OrgID))
  const sellerIDs = new Set<number | null>(sellers.map(({ StaffID }) => StaffID))
  return listedCustomers(world).flatMap((dealer): OrgCustomer | [] => {
    if (links(world)[OrgID]?.includes(dealer.ID)) return { ...dealer, LinkType: 1 }
    if (areas.split(',').includes(dealer.Province)) return { ...dealer, LinkType: 2 }
    return sellerIDs.has(dealer.CreaterID) ? { ...dealer, LinkType: 3 } : []
  })
}

/** Operations on the company and its organisations. */
export const companyRecords: Handlers = {
  '/api/store/StoreInfo': (_, { world, origin }) => ({ ...company(world), TerminalServer: origin }),
  '/api/Store/ModifyStoreInfo': ({ TerminalServer, ...sent }, { world }) =>
    Object.assign(company(world), sent),
  '/api/store/ModifyStoreAttrInfo': (sent, { world }) => {
    company(world).AttrInfo = sent
  },

  '/api/store/QueryStoreOrgs': (query, { world }) =>
    page(organisations(world), query, ['OrgName', 'OrgAddress']),
  '/api/Store/CreateStoreOrg': organisation.create,
  '/api/Store/ModifyStoreOrg': organisation.modify,
  '/api/Store/DelStoreOrg': (query, context) => {
    const isInUse = staff(context.world).some(({ OrgIDs }) => OrgIDs.includes(query.StoreID))
    if (isInUse) throw new Refusal(-1, '组织下还有员工，不能删除')
    return organisation.remove(query, context)
  },

  '/api/Customer/QueryOrgCustomer': (query, { world }) =>
    page(dealersOf(Number(query.OrgID), world), query, ['SalerName', 'Contacter', 'Address']),
  'api/Customer/QueryOrgCustomerConfigs': ({ OrgID }, { world }) => ({
    Customers: listedCustomers(world),
    OrgCustomerIDs: links(world)[OrgID] ?? [],
  }),
  'api/Customer/UpdateOrgCustomers': ({ OrgID, CustomerIDs }, { world }) => {
    links(world)[OrgID] = CustomerIDs
  },
  'api/Customer/DelOrgCustomer': ({ OrgID, CustomerID }, { world }) => {
    links(world)[OrgID] = (links(world)[OrgID] ?? []).filter((id) => id !== CustomerID)
  },
}
