import type { Customer } from '../src/records/customer'
import type { PageQuery } from '../src/records/operations'
import { customers, dealersAbove } from './company/customers'
import type { Handlers } from './handlers'
import { page } from './paging'
import { tradeWith } from './trade/figures'
import type { World } from './world'

const searched: (keyof Customer)[] = ['SalerName', 'Contacter', 'Tel', 'Address']

/** A page of customers, each with what it has bought and owes. */
function list(rows: Customer[], query: Partial<PageQuery>, world: World) {
  const found = page(rows, query, searched)
  const ArrayData = found.ArrayData.map((row) => ({ ...row, ...tradeWith(world, row.ID) }))
  return { ...found, ArrayData }
}

export const customer: Handlers = {
  '/api/Customer/QureyCustomers': (query, { world }) => {
    const { DealerLevel, PID } = query
    const found = customers(world).filter(
      (row) =>
        (!Number(DealerLevel) || row.DealerLevel === Number(DealerLevel)) &&
        (!PID || row.PID === Number(PID)),
    )
    return list(found, query, world)
  },
  '/api/Product/QuerySalers': (query, { world }) =>
    list(
      customers(world).filter(({ DealerLevel }) => DealerLevel === 1),
      query,
      world,
    ),
  '/api/Product/QueryCustomerDealers': (query, { world }) =>
    list(
      customers(world).filter((dealer) =>
        dealersAbove(world, dealer).some(({ ID }) => ID === Number(query.CustomerID)),
      ),
      query,
      world,
    ),
}
