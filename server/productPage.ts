import { company } from './company/organisations'
import { products } from './company/products'
import type { Visit } from './handlers'
import { escaped, htmlPage } from './webPages'

/** What consumers see of a product when they scan the code that names it. */
export function productPage({ world }: Visit, StoreNum: string, ProductNum: string): string {
  const product = products(world).find((other) => String(other.ProductNum) === ProductNum)
  if (!product || product.IsDel || StoreNum !== company(world).StoreNum)
    return htmlPage('没有找到该产品', '<p>请核对二维码是否完整。</p>')
  if (!product.H5Show) return htmlPage('该产品暂不公开', '<p>企业未开放此产品的追溯展示。</p>')
  const { Name, Brand, Type, Expire, ExpireUnit, Remark } = product
  const facts = {
    品牌: Brand,
    类型: Type,
    保质期: Expire && `${Expire}${ExpireUnit === '月' ? '个月' : '天'}`,
    生产企业: company(world).StoreName,
    说明: Remark,
  }
  const lines = Object.entries(facts).filter(([, value]) => value)
  return htmlPage(
    escaped(Name),
    lines.map(([label, value]) => `<p>${label}：${escaped(String(value))}</p>`).join('\n'),
  )
}
