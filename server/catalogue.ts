import { productPackages, products } from './company/products'
import type { Handlers } from './handlers'
import { page } from './paging'

export const catalogue: Handlers = {
  '/api/Product/Products': (query, { world }) => {
    const found = products(world).filter(({ IsDel }) => IsDel === (query.IsDel ?? 0))
    return page(found, query, ['Name', 'Brand', 'Type'])
  },
  '/api/Product/ProductPackages': ({ ProductID, IsMax }, { world }) => {
    const own = productPackages(world).filter((item) => item.ProductID === ProductID)
    if (!IsMax) return own
    const held = new Set(own.map(({ ParentPackageID }) => ParentPackageID))
    return own.filter(({ ProductPackageID }) => !held.has(ProductPackageID))
  },
}
