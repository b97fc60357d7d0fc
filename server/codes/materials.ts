import type { UsedMaterial } from '../../src/records/trace'
import { batches, opening } from '../company/goods'
import { products } from '../company/products'
import { suppliers } from '../company/suppliers'
import { produceMaterials } from '../company/workmanships'
import type { Handlers } from '../handlers'
import { type StockLine, stockAt } from '../stock'
import { givenTo, pickingsOf } from '../stock/pickings'
import { materialOf } from '../stock/wares'
import type { World } from '../world'

/** What was picked for a plan. Of the goods from before, what their recipe takes. */
function materialsOf(world: World, PlanID: string): StockLine[] {
  const picked = pickingsOf(world, { ProducePlanID: PlanID })
  if (picked.length) return picked.flatMap((item) => givenTo(world, item).map(({ line }) => line))
  const before = batches(world).slice(0, opening.length)
  const number = before.find((batch) => batch.PlanID === PlanID)?.ProductNum
  const product = products(world).find(({ ProductNum }) => ProductNum === number)
  return produceMaterials(world)
    .filter(({ WorkmanshipID }) => WorkmanshipID === product?.WorkmanshipID)
    .flatMap(({ ItemID }) => stockAt(world, { ItemID }).slice(0, 1))
}

export const materialTrace: Handlers = {
  '/api/TraceCode/ProductMaterialTrace': ({ PlanID }, { world, origin }) =>
    materialsOf(world, PlanID)
      .filter(({ ItemSource }) => ItemSource === 'StorageItem')
      .map((line): UsedMaterial => {
        const { ItemName, ItemBrand } = materialOf(world, line.ItemID)
        const supplier = suppliers(world).find(({ ID }) => ID === line.SupplierID)
        return {
          ItemName,
          ItemBrand,
          BatchNo: line.BatchNo,
          SupplierName: supplier?.SupplierName ?? '',
          ReportImgs: `${origin.replace(/^\w+:/, '')}/stand-in/certificates/${line.BatchNo}.svg`,
          SCCertImg: supplier?.SCCertImg ?? '',
        }
      }),
}

/** A picture of the report on a batch that was bought. */
export function certificate(name: string): File | undefined {
  const [, batch] = /^certificates\/(\w+)\.svg$/.exec(name) ?? []
  if (!batch) return undefined
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 400">
<rect width="300" height="400" fill="#fff" stroke="#1060c9" stroke-width="8"/>
<g font-size="28" text-anchor="middle"><text x="150" y="90">检验报告</text>
<text x="150" y="200" font-size="20">${batch}</text><text x="150" y="310">合格</text></g></svg>`
  return new File([picture], name, { type: 'image/svg+xml' })
}
