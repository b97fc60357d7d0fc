import type { Customer } from '@/records/customer'
import { type Id, isSameId } from '@/records/ids'
import type { Page } from '@/records/operations'
import { ToUrl } from '@/utils/navigation'
import { type Choice, mapRows } from './choosing'

/** A customer that also has the field names used by bills. */
export type ListedCustomer = Choice<Customer & { Customer: string; CustomerID: number }>

export const listCustomers = (reply: Promise<Page<Customer>>) =>
  mapRows(reply, (customer) => ({
    ...customer,
    Customer: customer.SalerName,
    CustomerID: customer.ID,
  }))

/** Returns the customer of a sale, and where the goods are sent. */
export const buyerOf = ({ ID, SalerName, Contacter, Tel, Address }: ListedCustomer) => ({
  Saler: SalerName,
  SalerID: ID,
  Contact: Contacter,
  ContactTel: Tel,
  ContactAddress: Address,
})

/** Compares names only if there is no id, as customers may share a name. */
export const isChosenCustomer = (
  { ID, SalerName }: ListedCustomer,
  { id, value }: { id?: Id; value?: string | null },
) => (id ? isSameId(ID, id) : SalerName === value)

export const openNewCustomer = () => ToUrl('/pages/Sale/CustomerAddorEdit', { type: 'Add' })
