import type { Customer } from '@/records/customer'
import type { Page } from '@/records/operations'
import { ToUrl } from '@/utils/pageFunctions'
import { type Choice, mapRows } from './choosing'

/** A customer under the names that bills give it as well. */
export type ListedCustomer = Choice<Customer & { Customer: string; CustomerID: number }>

export const listCustomers = (reply: Promise<Page<Customer>>) =>
  mapRows(reply, (customer) => ({
    ...customer,
    Customer: customer.SalerName,
    CustomerID: customer.ID,
  }))

export const openNewCustomer = () => ToUrl('/pages/Sale/CustomerAddorEdit', { type: 'Add' })
