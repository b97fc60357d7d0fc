import type { CustomerProduct } from '../../src/records/customer'
import { customerOf } from '../company/customers'
import { productPackages, products } from '../company/products'
import { type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import { packageInfo, usualPrice } from '../stock/items'
import { type World, worldState } from '../world'

interface Allowed {
  /** Ids of the packages that the customer may order, in the order in which they were allowed. */
  packages: string[]
  /** Prices that differ from the usual ones, by package id. */
  prices: Record<string, number>
}

const allowed = worldState<Record<number, Allowed>>('allowedProducts', () => ({}))

function allowedTo(world: World, CustomerID: unknown): Allowed {
  const { ID } = customerOf(world, Number(CustomerID))
  allowed(world)[ID] ??= { packages: [], prices: {} }
  return allowed(world)[ID]
}

function productFor(
  world: World,
  { packages, prices }: Allowed,
  ProductPackageID: string,
): CustomerProduct {
  const { Brand, Name, ProductPackageName } = packageInfo(world, ProductPackageID)
  return {
    ProductPackageID,
    Brand,
    Name,
    ProductPackageName,
    Price: prices[ProductPackageID] ?? usualPrice(world, ProductPackageID),
    Status: packages.includes(ProductPackageID) ? 1 : 0,
  }
}

/** Operations on the products that customers can order themselves. */
export const allowedProducts: Handlers = {
  '/api/Customer/QueryCustomerAllLimitProducts': ({ CustomerID }, { world }) => {
    const own = allowedTo(world, CustomerID)
    return own.packages.map((id) => productFor(world, own, id))
  },
  '/api/Customer/QueryCustomerProducts': (query, { world }) => {
    const own = allowedTo(world, query.CustomerID)
    const sold = new Set(products(world).flatMap((one) => (one.IsDel ? [] : one.ProductID)))
    const rows = productPackages(world)
      .filter(({ ProductID }) => sold.has(ProductID))
      .map(({ ProductPackageID }) => productFor(world, own, ProductPackageID))
    return page(rows, query, ['Name', 'Brand'])
  },
  '/api/Customer/AddCustomerLimitProduct': ({ CustomerID, ProductPackageID }, { world }) => {
    const { packages } = allowedTo(world, CustomerID)
    packageInfo(world, ProductPackageID)
    if (!packages.includes(ProductPackageID)) packages.push(ProductPackageID)
  },
  '/api/Customer/DeleteCustomerLimitProduct': ({ CustomerID, ProductPackageID }, { world }) => {
    const own = allowedTo(world, CustomerID)
    own.packages = own.packages.filter((id) => id !== ProductPackageID)
  },
  '/api/Product/CreateProductCustomerSalePrice': (sent, { world }) => {
    const SalePrice = Number(sent.SalePrice)
    if (!(SalePrice > 0)) throw new Refusal(-1, '价格必须大于0')
    allowedTo(world, sent.CustomerID).prices[sent.ProductPackageID] = SalePrice
  },
}
