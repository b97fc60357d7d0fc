import { suppliers } from './company/suppliers'
import type { Handlers } from './handlers'
import { page } from './paging'

export const supply: Handlers = {
  '/api/Storage/SuppliersIncludeTotalPurchase': (query, { world }) =>
    page(suppliers(world), query, ['SupplierName', 'Contacter', 'Address']),
}
