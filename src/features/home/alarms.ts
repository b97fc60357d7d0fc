import type { ExpiredProduct, ExpiringProduct, LowMaterial } from '@/records/report'
import { weightText } from '@/utils/amounts/goodsText'
import { ToPackageName } from '@/utils/amounts/packageNames'
import { ShowDate } from '@/utils/QLib/text'
import { Post } from '@/utils/servers/request'

export interface AlarmRow {
  name: string
  detail?: string
  cells: string[]
}

export interface AlarmList {
  headings: string[]
  empty: string
  load: () => Promise<AlarmRow[]>
}

export const materialAlarms = (low: LowMaterial[] = []): Record<string, AlarmList> => ({
  库存不足: {
    headings: ['物料名称', '库存量', '警戒值'],
    empty: '暂无物料库存不足项目',
    load: async () =>
      low.map(({ ItemName, SurplusCount, AlarmCount, WeightUnit }) => ({
        name: ItemName,
        cells: [weightText(SurplusCount, WeightUnit), weightText(AlarmCount, WeightUnit)],
      })),
  },
  即将过期: {
    headings: ['物料名称', '到期日期', '数量'],
    empty: '暂无即将过期物料',
    load: async () =>
      (await Post('/api/report/StorageItemExpiringSoon')).map((item) => ({
        name: item.ItemName,
        cells: [ShowDate(item.MinDate), item.SurplusCount + item.Unit],
      })),
  },
  已过期: {
    headings: ['物料名称', '过期数量'],
    empty: '暂无已过期物料',
    load: async () =>
      (await Post('/api/report/StorageItemExpired')).map((item) => ({
        name: item.ItemName,
        cells: [item.SurplusCount + item.Unit],
      })),
  },
})

export const productAlarms = (expiring: ExpiringProduct[] = []): Record<string, AlarmList> => ({
  即将过期: {
    headings: ['产品名称', '到期日期', '数量'],
    empty: '暂无即将过期产品',
    load: async () => expiring.map((item) => productRow(item, ShowDate(item.MinDate))),
  },
  已过期: {
    headings: ['产品名称', '数量'],
    empty: '暂无已过期产品',
    load: async () =>
      (await Post('/api/report/ProductItemExpired')).map((item) => productRow(item)),
  },
})

const productRow = (item: ExpiredProduct, ...dates: string[]): AlarmRow => ({
  name: item.Name,
  detail: ToPackageName(item.ProductPackageName),
  cells: [...dates, item.SurplusCount + item.PackageUnit],
})
