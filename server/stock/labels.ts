import { warehouses } from '../company/places'
import { type Handlers, Refusal } from '../handlers'
import type { World } from '../world'
import { goodsBatch } from './goods'
import { type StockLine, stock, stockWhere } from './index'
import { materialBatch } from './materials'

/** Returns the label code of a batch: `ps.` for goods, `is.` for materials, `ls.` at production lines. */
export const stockCode = (kind: 'ps' | 'is' | 'ls', { ID }: StockLine) =>
  `${kind}.${String(ID).padStart(13, '0')}`

function lineOfCode(world: World, code: string): StockLine {
  const line = stock(world).find(({ ID }) => ID === Number(code.slice('ps.'.length)))
  if (!line) throw new Refusal(-1, '没有找到该批次的库存')
  return line
}

/** Returns example labels: for goods, for a material, and for one beside a production line. */
export function stockLabels(world: World) {
  const bought = stockWhere(world, { ItemSource: 'StorageItem' })
  const lineStores = warehouses(world).filter(({ Type }) => Type === '线边仓')
  const beside = bought.find(({ WarehouseID }) => lineStores.some(({ ID }) => ID === WarehouseID))
  return {
    goods: stockCode('ps', stock(world)[0]),
    material: stockCode('is', bought[1]),
    line: stockCode('ls', beside ?? bought[0]),
  }
}

/** Operations that look up the labels of batches. */
export const stockLabelScans: Handlers = {
  '/api/TraceCode/QueryProductStorageCode': ({ Code }, { world }) => {
    const line = lineOfCode(world, Code)
    const { PurchaseCount, ProductionDate, ...goods } = goodsBatch(world, line)
    return { ...goods, StorageCount: PurchaseCount, CreateTime: ProductionDate }
  },
  '/api/TraceCode/QueryItemStorageCode': ({ Code }, { world }) => {
    const item = materialBatch(world, lineOfCode(world, Code))
    return { ...item, RecordTime: item.BillTime }
  },
  '/api/TraceCode/QueryLineStorageCode': ({ Code }, { world }) =>
    materialBatch(world, lineOfCode(world, Code)),
}
