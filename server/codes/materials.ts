/*
 * Traces a production plan back to the purchased materials in it. The plan leads to stock lines,
 * through its pickings or else its recipe, and each line leads to its material, supplier and
 * purchase. Lines from sources other than `StorageItem` are left out.
 */
import type { UsedMaterial } from '../../src/records/trace'
import { batches, openingBatches } from '../company/goods'
import { products } from '../company/products'
import { suppliers } from '../company/suppliers'
import { produceMaterials } from '../company/workmanships'
import type { Handlers } from '../handlers'
import { purchaseLine } from '../purchases/purchases'
import { type StockLine, stockWhere } from '../stock'
import { materialOf } from '../stock/items'
import { pickedFrom, pickingsOf } from '../stock/pickings'
import type { World } from '../world'

/** Returns the materials that a plan used. Opening goods have no pickings, so their recipe is used. */
function materialsOf(world: World, PlanID: string): StockLine[] {
  const picked = pickingsOf(world, { ProducePlanID: PlanID })
  if (picked.length)
    return picked.flatMap((item) => pickedFrom(world, item).map(({ line }) => line))
  // Relies on the opening batches being at the start of `batches`. For another plan without
  // pickings, no product is found, so no recipe matches and the result is empty.
  const before = batches(world).slice(0, openingBatches.length)
  const number = before.find((batch) => batch.PlanID === PlanID)?.ProductNum
  const product = products(world).find(({ ProductNum }) => ProductNum === number)
  // One stock line stands for each recipe item. `slice(0, 1)` yields nothing for an item without
  // stock, where `[0]` would put undefined in the list.
  return produceMaterials(world)
    .filter(({ WorkmanshipID }) => WorkmanshipID === product?.WorkmanshipID)
    .flatMap(({ ItemID }) => stockWhere(world, { ItemID }).slice(0, 1))
}

export const materialTrace: Handlers = {
  '/api/TraceCode/ProductMaterialTrace': ({ PlanID }, { world }) =>
    materialsOf(world, PlanID)
      .filter(({ ItemSource }) => ItemSource === 'StorageItem')
      .map((line): UsedMaterial => {
        const { ItemName, ItemBrand } = materialOf(world, line.ItemID)
        // A line without a known supplier is still listed, with an empty name and certificate.
        const supplier = suppliers(world).find(({ ID }) => ID === line.SupplierID)
        return {
          ItemName,
          ItemBrand,
          BatchNo: line.BatchNo,
          SupplierName: supplier?.SupplierName ?? '',
          ReportImgs: purchaseLine(world, line)?.ReportImgs ?? '',
          SCCertImg: supplier?.SCCertImg ?? '',
        }
      }),
}
