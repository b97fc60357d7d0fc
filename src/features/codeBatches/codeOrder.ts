import { noPackage } from '@/features/products/chosenPackage'
import type { Product } from '@/records/catalogue'
import { CodeKind } from '@/records/codeBatches'
import { formatDate } from '@/utils/QLib/dates'
import { Post } from '@/utils/servers/request'

interface OrderableCode {
  Type: CodeKind
  Level: string
  /** The level can't be changed. */
  isFixed?: boolean
}

/** What can be ordered, by the titles under which companies enable it. */
export const orderableCodes: Record<string, OrderableCode> = {
  通用追溯码: { Type: CodeKind.any, Level: '0' },
  通用级别码: { Type: CodeKind.level, Level: '1' },
  三联标签码: { Type: CodeKind.level, Level: '2', isFixed: true },
  通用套标码: { Type: CodeKind.packed, Level: '' },
  产品追溯码: { Type: CodeKind.product, Level: '0' },
  产品级别码: { Type: CodeKind.productLevel, Level: '1' },
  产品大袋码: { Type: CodeKind.productLevel, Level: '2', isFixed: true },
  产品小袋码: { Type: CodeKind.productLevel, Level: '1', isFixed: true },
  预先关联码: { Type: CodeKind.packedProduct, Level: '' },
}

/** What users have to know about each type before they order it. */
export const tips: Record<number, string> = {
  [CodeKind.any]:
    '没有任何关联关系的数码信息，生产过程中可用于任何产品和包装规格，生产采集后再绑定产品和关联关系，出入库扫码都没有任何校验。',
  [CodeKind.level]:
    '数码信息内含级别，生产过程中可用于任何产品和指定级别包装规格，生产采集后再绑定产品和级别间的关联关系，出入库扫码会校验级别。',
  [CodeKind.packed]:
    '创建一批数码，内含级别和级别的关联关系，生产过程中可用于任何产品和指定级别包装规格，生产采集后再绑产品，出入库扫码会校验级别。',
  [CodeKind.product]:
    '仅包含产品信息，生产采集时需要按照实际包装规格采集所有大小包追溯码，提交后平台按照采集关联关系创建数码级别关联关系，扫码时会校验产品是否匹配。',
  [CodeKind.productLevel]:
    '含产品信息与包装级别，生产采集时需要按照实际包装规格采集所有大小包追溯码，提交后平台按照采集关联关系创建数码级别关联关系，扫码时会校验产品和级别是否匹配。',
  [CodeKind.packedProduct]:
    '包含产品信息,包装级别,并且级别之间已预先关联的二维码。入库采集时只需扫描上传最大包装二维码，平台会自动关联生产任务。采集扫描时会校验产品和级别。',
}

/** Initial values for the product of an order. */
export const noProduct = { ProductID: '', ProductName: '', ProductNum: 0 }

export const chosenProduct = ({ ProductID, ProductNum, Brand, Name }: Product) => ({
  ProductID,
  ProductNum,
  ProductName: `${Brand}  ${Name}`,
})

export const noOrder = {
  Type: CodeKind.any as CodeKind,
  Level: '0',
  CodeCount: '',
  Name: '',
  ...noProduct,
  ...noPackage,
}
type CodeOrder = typeof noOrder

export const asksLevel = ({ Type }: Pick<CodeOrder, 'Type'>) =>
  Type === CodeKind.level || Type === CodeKind.productLevel
export const asksPackage = ({ Type }: Pick<CodeOrder, 'Type'>) => Type === CodeKind.packedProduct
export const asksProduct = ({ Type }: Pick<CodeOrder, 'Type'>) =>
  ([CodeKind.product, CodeKind.productLevel, CodeKind.packedProduct] as CodeKind[]).includes(Type)

const withoutSpaces = (text: string) => text.replace(/\s/g, '')

/** Suggests a name that identifies the batch, even at the printer's. */
export function proposedName(order: CodeOrder): string {
  const { Level, CodeCount, ProductName, ProductPackageName } = order
  const day = formatDate(new Date(), 'YYYYMMDD')
  const level = `L${Level.replace(/:/g, '_')}`
  if (!asksProduct(order)) return `${day}_通用码_${level}_${CodeCount}`
  const content = asksPackage(order)
    ? withoutSpaces(ProductPackageName)
    : Level === '0'
      ? ''
      : `_${level}`
  return `${day}_${withoutSpaces(ProductName)}${content}_${CodeCount}`
}

/** Returns why a relation of package levels, such as 1:2:6, can't be used. */
export function relationProblem(relation: string): string | undefined {
  const parts = relation.split(':')
  if (!relation) return '请输入级别关系'
  if (parts.length === 1) return '请输入有效的级别关系'
  if (parts[0] !== '1') return '最大包装规格请填数字1 列如 1:2:6'
  if (parts.length > 4) return '暂不支持超过四级的关联数码生成'
  return parts.every((part) => /^0*[1-9]\d*$/.test(part)) ? undefined : '请输入有效的级别关系'
}

export const isCount = (text: string) => /^\d+$/.test(text) && Number(text) > 0

export function orderCodes(order: CodeOrder) {
  const { Type, Level, CodeCount, Name, ProductNum, ProductPackageID } = order
  const request = { Type, CodeCount, Name }
  if (asksPackage(order))
    return Post('/api/TraceCode/CreateTraceCodeBatchFromPreProduct', {
      ...request,
      ProductNum,
      ProductPackageID,
    })
  if (asksProduct(order))
    return Post('/api/TraceCode/CreateTraceCodeBatchFromProduct', { ...request, Level, ProductNum })
  return Post('/api/TraceCode/CreateNomalTraceCodeBatch', { ...request, Level })
}
