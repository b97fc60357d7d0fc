import { mapRows } from '@/components/chooser/choosing'
import type { StockListKind } from '@/features/stock/counted'
import { materialBatches, materialShares, materialWare } from '@/features/stock/materials'
import { type CountedLine, validShares } from '@/features/stock/stockLines'
import { weighed } from '@/features/stock/wares'
import { packageText } from '@/features/workmanship/steps'
import type { UsedDisinfectant } from '@/records/books'
import type { StoredItem } from '@/records/supply'
import type { Measure } from '@/utils/amounts/quantity'
import { Post } from '@/utils/servers/request'

export type Disinfectant = CountedLine<StoredItem>

/** Cleaners count single canisters, whatever package they come in. */
const measureOf = ({ Unit }: Pick<StoredItem, 'Unit'>): Measure => ({ unit: Unit, size: 1 })

/** The disinfectants used for a cleaning, with the batches that they were taken from. */
export const disinfectants: StockListKind<StoredItem> = {
  purpose: '领料',
  texts: {
    list: '消杀剂领用信息',
    none: '请添加消杀剂',
    choose: () => '选择消杀剂',
    listed: ({ name }) => `【${name}】已添加到领用清单 请勿重复添加`,
    askCount: ({ name }) => `输入【${name}】使用数量`,
    typeCount: '输入使用数量',
    refusedCount: '请输入有效的使用数量',
    added: '添加成功,请配置出库批次',
    recordedStock: (ware) => `当前库存余量 ${weighed(ware)}`,
    count: '使用数量',
    badCount: '输入无效，请重新输入有效的使用数量',
    remark: '备注信息',
    missingBatches: ({ name }) => `请配置【${name}】出库批次`,
  },
  query: (wanted) =>
    mapRows(
      Post('/api/Storage/StorageItemsCount', {
        ...wanted,
        IsPicking: '1',
        ItemType: '消杀剂',
      }),
      (row) => ({ ...materialWare(row), measure: measureOf(row), packing: packageText(row) }),
    ),
  emptyHint: '请先在【物料管理】中新增类型为“消杀剂”的物料',
  refuse: ({ name, stock }) => !stock && `【${name}】无可用库存\n 请采购或选择其它项目`,
  facts: (ware) => ({
    品牌: ware.brand,
    规格: ware.packing,
    库存余量: weighed(ware),
  }),
  batches: ({ row }, movement) => materialBatches(row, movement, { measureOf }),
}

export const usedText = (lines: Disinfectant[]) =>
  JSON.stringify(
    lines.map(
      (line): UsedDisinfectant => ({
        ItemID: line.ware.ID,
        UseCount: line.count ?? 0,
        UseRemark: line.Remark || undefined,
        OutItemJson: materialShares(validShares(disinfectants.purpose, line)),
      }),
    ),
  )
