import type { Customer } from '../src/records/customer'
import { customers, dealersAbove } from './company/customers'
import type { Handlers } from './handlers'
import { page } from './paging'

const searched: (keyof Customer)[] = ['SalerName', 'Contacter', 'Tel', 'Address']

export const customer: Handlers = {
  '/api/Customer/QureyCustomers': (query, { world }) => {
    const { DealerLevel, PID } = query
    const found = customers(world).filter(
      (row) =>
        (!Number(DealerLevel) || row.DealerLevel === Number(DealerLevel)) &&
        (!PID || row.PID === Number(PID)),
    )
    return page(found, query, searched)
  },
  '/api/Product/QuerySalers': (query, { world }) =>
    page(
      customers(world).filter(({ DealerLevel }) => DealerLevel === 1),
      query,
      searched,
    ),
  '/api/Product/QueryCustomerDealers': (query, { world }) =>
    page(
      customers(world).filter((dealer) =>
        dealersAbove(world, dealer).some(({ ID }) => ID === Number(query.CustomerID)),
      ),
      query,
      searched,
    ),
}
