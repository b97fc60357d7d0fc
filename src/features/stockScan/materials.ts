import type { Card } from '@/components/card'
import { countText, materialWeight } from '@/features/stock/materialCards'
import type { CheckedMaterials, ScannedMaterial } from '@/records/materialScans'
import { StorageItemPackageName } from '@/utils/QLib/packages'
import { noToast, Post } from '@/utils/servers/request'
import type { CheckedWarehouse } from './CheckedStock.vue'
import type { ScannedRow } from './scanBill'

const isMaterial = (code: string) => /^(SI|si)\./.test(code)

/** Returns why a code isn't on a package of a material. */
export function materialRefusal(code: string) {
  if (!isMaterial(code)) return '请扫物料码'
  return code.split('_').length === 2 ? '不支持物料批次码' : undefined
}

/** Adds the prefix, as users leave it out when they type a code. */
export const asMaterial = (text: string) => (isMaterial(text) ? text : `SI.${text}`)

export const scannedCard = (item: ScannedMaterial): Card => ({
  title: `【${item.BatchNo}】${item.ItemName}`,
  state: { text: countText(item.Count, item), tone: 'action' },
  facts: {
    规格: StorageItemPackageName(item),
    计量: materialWeight(item.Count, item),
    库位编号: item.StorageID,
  },
})

/** Checks the codes of materials, and shows the result. The caller reports a refusal. */
export const scannedMaterials = {
  // Some phones deliver codes in lower case.
  key: (code: string) => code.toUpperCase(),
  check: (codes: ScannedRow[], options = noToast) =>
    Post('/api/Collect/CheckStorageItemCodes', { Codes: codes.map(({ Code }) => Code) }, options),
  show: (result: CheckedMaterials[]): CheckedWarehouse[] =>
    result.map(({ WarehouseName, StorageItemCheckCodeObjs }) => ({
      name: WarehouseName,
      cards: StorageItemCheckCodeObjs.map(scannedCard),
    })),
}
