import { countText } from '@/features/stock/materialCards'
import type { CheckedMaterials, ScannedMaterial } from '@/records/materialScans'
import type { StoragePurchaseItem } from '@/records/materialStock'
import { $c, difference } from '@/utils/amounts/exact'
import { CurrentStoreID } from '@/utils/organisations'
import { moneyText } from '@/utils/QLib/money'
import { readAllRows } from '@/utils/servers/pages'
import { noToast, Post, unlessRefused } from '@/utils/servers/request'
import { scannedCard, scannedMaterials } from './materials'
import type { ScannedRow } from './scanBill'

/** The recorded stock of a batch, in smallest units, and the cost of one unit. */
type Recorded = Pick<StoragePurchaseItem, 'SurplusCount' | 'SingleAmount'>

interface CountedMaterials {
  found: CheckedMaterials[]
  /** By batch id. */
  recorded: Record<string, Recorded | undefined>
  /** Why the servers refused to tell some of it. */
  refusal: string
}

/** Reads the batches of a material. Finds it by name, as a scan doesn't return its id. */
async function batchesOf(ItemName: string, WarehouseID: number) {
  const query = { Keyword: ItemName, WarehouseID }
  const found = await readAllRows('/api/Storage/StorageItemsCount', query, noToast)
  const same = found.filter((item) => item.ItemName === ItemName)
  const batches = same.map(({ ItemID }) =>
    Post(
      '/api/storage/StoragePurchaseItemByItemID',
      { ItemID, HaveSurplus: 1, StoreID: CurrentStoreID(), WarehouseID, IsPicking: '0' },
      noToast,
    ),
  )
  return (await Promise.all(batches)).flat()
}

async function check(codes: ScannedRow[]): Promise<CountedMaterials> {
  const found = await scannedMaterials.check(codes)
  const batches = await Promise.all(
    found.flatMap(({ WarehouseID, StorageItemCheckCodeObjs }) =>
      [...new Set(StorageItemCheckCodeObjs.map(({ ItemName }) => ItemName))].map((name) =>
        unlessRefused(() => batchesOf(name, WarehouseID)),
      ),
    ),
  )
  const recorded = batches
    .flatMap(({ value = [] }) => value)
    .map(({ ID, SurplusCount, SingleAmount }) => [ID, { SurplusCount, SingleAmount }])
  const refusal = batches.map((read) => read.refusal).find(Boolean) ?? ''
  return { found, recorded: Object.fromEntries(recorded), refusal }
}

/** Returns how much more is recorded than was scanned. May be negative; undefined if unknown. */
const missingOf = ({ StorageID, Count }: ScannedMaterial, { recorded }: CountedMaterials) => {
  const there = recorded[StorageID]
  return there && difference(there.SurplusCount, Count)
}

function lossText(item: ScannedMaterial, result: CountedMaterials) {
  const missing = missingOf(item, result) ?? 0
  const worth = $c(missing).multiply(result.recorded[item.StorageID]?.SingleAmount)
  return `盘亏 ${countText(missing, item)} (${moneyText(worth.toCents().value)})`
}

/** Returns what a count would write off of a batch, or false. What isn't known may be a loss, too. */
function writeOffOf(item: ScannedMaterial, result: CountedMaterials) {
  const missing = missingOf(item, result)
  if (missing === undefined) return result.refusal && `未能读取记录库存：${result.refusal}`
  return missing > 0 && lossText(item, result)
}

function countedCard(item: ScannedMaterial, result: CountedMaterials) {
  const { facts, ...card } = scannedCard(item)
  const missing = missingOf(item, result)
  const there = result.recorded[item.StorageID]
  return {
    ...card,
    facts: {
      ...facts,
      记录库存: there
        ? countText(there.SurplusCount, item)
        : { text: '未查到', tone: 'warn' as const },
      盘点结果: !missing
        ? missing === 0 && '盘平'
        : missing > 0
          ? { text: lossText(item, result), tone: 'bad' as const }
          : { text: `盘盈 ${countText(-missing, item)}`, tone: 'good' as const },
    },
  }
}

/** Checks a count of scanned packages of materials, and compares it with the recorded stock. */
export const countedMaterials = {
  key: scannedMaterials.key,
  check,
  show: (result: CountedMaterials) =>
    result.found.map(({ WarehouseName, StorageItemCheckCodeObjs }) => ({
      name: WarehouseName,
      cards: StorageItemCheckCodeObjs.map((item) => countedCard(item, result)),
    })),
  writeOffs: (result: CountedMaterials) =>
    result.found
      .flatMap(({ StorageItemCheckCodeObjs }) => StorageItemCheckCodeObjs)
      .flatMap((item) => {
        const writeOff = writeOffOf(item, result)
        return writeOff ? `【${item.BatchNo}】${item.ItemName} ${writeOff}` : []
      }),
}
