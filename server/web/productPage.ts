import { codeState, printedCode } from '../codes/printed'
import { noteVerification, verificationsOf } from '../codes/verifications'
import { company } from '../company/organisations'
import { products } from '../company/products'
import type { CallContext } from '../handlers'
import { ledger } from '../scans/ledger'
import { escaped, htmlPage } from './webPages'

/** Returns the page that consumers see after scanning the code of a product. */
export function productPage(
  { world }: CallContext,
  StoreNum: string,
  ProductNum: string,
  above = '',
): string {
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
    above + lines.map(([label, value]) => `<p>${label}：${escaped(String(value))}</p>`).join('\n'),
  )
}

/** Returns the page that consumers see after scanning the code of a package. Records the lookup. */
export function codePage(
  context: CallContext,
  StoreNum: string,
  code: string,
  address: string,
): string {
  const { world } = context
  const entry = ledger(world)[code]
  const isGenuine = (entry || printedCode(world, code)) && codeState(world, code) >= 0
  if (!isGenuine || StoreNum !== company(world).StoreNum)
    return htmlPage('没有找到该追溯码', '<p>请谨防假冒，并联系生产企业核实。</p>')
  noteVerification(world, code, address)
  const count = verificationsOf(world, code).length
  const checked = count === 1 ? '您是第一位查验者。' : `已被查验${count}次。`
  const result = `<p>追溯码 ${escaped(code)} 真实有效，${checked}</p>`
  const ProductNum = entry?.ProductNum || printedCode(world, code)?.ProductNum
  return ProductNum
    ? productPage(context, StoreNum, String(ProductNum), result)
    : htmlPage('正品查验', result)
}
