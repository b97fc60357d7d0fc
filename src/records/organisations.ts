import type { Org } from './account'
import type { Customer } from './customer'
import type { Change, Operation, PagedOperation } from './operations'

/** A dealer that an organisation sees and ships to. */
export interface OrgCustomer extends Customer {
  /** 1 linked individually, 2 through the organisation's region, 3 through the customer's manager. */
  LinkType: 1 | 2 | 3
}

export interface OrganisationOperations {
  '/api/Store/CreateStoreOrg': Operation<Partial<Org>, unknown>
  '/api/Store/ModifyStoreOrg': Operation<Change<Org, 'StoreID'>, unknown>
  '/api/Store/DelStoreOrg': Operation<{ StoreID: number }, unknown>

  '/api/Customer/QueryOrgCustomer': PagedOperation<
    OrgCustomer,
    { OrgID?: number | string; OrgType?: string }
  >
  'api/Customer/DelOrgCustomer': Operation<{ CustomerID: number; OrgID: number | string }, unknown>
  'api/Customer/QueryOrgCustomerConfigs': Operation<
    { OrgID: number | string },
    {
      Customers: Pick<Customer, 'ID' | 'SalerName' | 'Tel' | 'Address'>[]
      /** The customers that are linked individually. */
      OrgCustomerIDs: number[]
    }
  >
  /** Replaces all individually linked dealers. */
  'api/Customer/UpdateOrgCustomers': Operation<
    { CustomerIDs: number[]; OrgID: number | string },
    unknown
  >
}
