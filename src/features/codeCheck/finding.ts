import type { Fact } from '@/components/Facts.vue'
import type { ItemStorage, LabelledGoods } from '@/records/trace'
import { ToUrl } from '@/utils/navigation'
import { shownCount } from '@/utils/QLib/numbers'

/** The result of a look-up: a short answer, if there is one, then all details. */
export interface Finding {
  answer?: Answer
  sections: Section[]
}

export interface Answer {
  state: string
  tone?: 'good' | 'warn' | 'bad'
  /** Who has the goods, or where they are stored. */
  place: string
  /** Since when they are there. */
  date: string
  goods: string
  code: string
}

export interface Section {
  title: string
  facts?: Record<string, Fact>
  /** Addresses of pictures, joined by ",". */
  pictures?: string
  entries?: Entry[]
}

interface Entry {
  title: string
  /** Shown to the right of the title, and below it. */
  side?: string
  text?: string
  open?: () => unknown
}

/** Looks up a related code on a page of its own. */
export const openCode = (Code: string, IsStack: 0 | 1 = 0) =>
  ToUrl('/pages/Collect/CodeCheck', { Code, IsStack })

export const codeEntries = (codes: string[]): Entry[] =>
  codes.map((code, i) => ({ title: `${i + 1}.${code}`, open: () => openCode(code) }))

export const palletFinding = (codes: { Code: string }[]): Finding => ({
  sections: [
    { title: `同托盘追溯码 ${codes.length}`, entries: codeEntries(codes.map(({ Code }) => Code)) },
  ],
})

export const matchFinding = (codes: string[]): Finding => ({
  sections: [{ title: '精确位数匹配追溯码列表(前10条)', entries: codeEntries(codes) }],
})

export const productFinding = (stock: LabelledGoods): Finding => ({
  sections: [
    {
      title: '库房库位产品信息',
      facts: {
        生产批次: stock.ProduceBatchNo,
        产品名称: stock.Name,
        产品类型: stock.Type,
        产品品牌: stock.Brand,
        产品规格: stock.ProductPackageName,
        产品产量: `${shownCount(stock.StorageCount)}${stock.PackageUnit}`,
        产品余量: `${shownCount(stock.SurplusCount)}${stock.PackageUnit}`,
        入库时间: stock.CreateTime,
        存放库房: stock.Warehouse,
        过期时间: stock.ExpireDate,
      },
    },
  ],
})

const amount = (count?: number, unit = '') =>
  count === undefined ? undefined : `${shownCount(count)}${unit}`

/** Leaves out what isn't known about the material. */
export const itemFinding = (item: Partial<ItemStorage>, title = '原配料批次信息'): Finding => ({
  sections: [
    {
      title,
      facts: {
        名称: item.ItemName,
        类型: item.ItemType,
        规格: amount(item.Weight, `${item.WeightUnit}/${item.Unit}`),
        品牌: item.ItemBrand,
        产地: item.OriginPlace,
        采购批次: item.BatchNo,
        采购数量: amount(item.PurchaseCount, item.Unit),
        剩余数量: amount(item.SurplusCount, item.Unit),
        生产日期: item.ProductionDate,
        采购日期: item.BillTime,
        过期日期: item.ExpireDate,
        供应商: item.SupplierName,
        存放库房: item.WarehouseName,
        验收人: item.Acceptancer,
        验收时间: item.AcceptanceTime,
        记录时间: item.RecordTime,
        备注信息: item.Remark,
      },
    },
  ],
})
