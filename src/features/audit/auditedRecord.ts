import type { Card } from '@/components/card'
import { type Fact, toned } from '@/components/Facts.vue'
import { goodsFacts } from '@/features/stock/goodsCards'
import type { StoredPackage } from '@/records/productStock'
import { tell } from '@/screen'
import { readLatest, reportMissingRecord } from '@/utils/servers/freshness'

type Values = Record<string, string | number | null | undefined>

/** What an auditor decides about. */
export interface AuditedRecord {
  /** Names, dates and addresses, as displayed. */
  facts: Record<string, Fact>
  lines: Card[]
  /**
   * All values that matter for goods and money, unrounded: by name for each item, without a name for the
   * whole. None may change by itself, or the auditor would have to decide again and again.
   */
  comparedValues: [name: string, values: Values][]
}

type Goods = Pick<StoredPackage, 'Name' | 'ProductPackageName' | 'Type' | 'Brand' | 'PackageUnit'>

type Comparable = Pick<AuditedRecord, 'facts' | 'comparedValues'>

/** Returns the entry of a line for `comparedValues`. */
export const goodsValues = (
  goods: Goods,
  count: number,
  price: number,
  more: Values,
): Comparable['comparedValues'][number] => [
  goods.Name,
  { 数量: `${count}${goods.PackageUnit}`, 单价: `¥${price}`, ...goodsFacts(goods), ...more },
]

/** Groups the values by name. Items of the same name are joined. */
function byName({ facts, comparedValues }: Comparable) {
  const factTexts = Object.entries(facts).map(([what, fact]) => [what, toned(fact).text])
  const all = new Map<string, Record<string, string>>()
  for (const [name, values] of [['', Object.fromEntries(factTexts)] as const, ...comparedValues]) {
    const known = all.get(name) ?? {}
    for (const [what, value] of Object.entries(values)) {
      const text = String(value ?? '') || '无'
      known[what] = what in known ? `${known[what]}、${text}` : text
    }
    all.set(name, known)
  }
  return all
}

/** Returns a text for each difference. */
export function changesOf(before: Comparable, now: Comparable): string[] {
  const [old, current] = [before, now].map(byName)
  return [...new Set([...old.keys(), ...current.keys()])].flatMap((name) => {
    const [from, to] = [old.get(name), current.get(name)]
    if (!to) return `已删除 ${name}`
    if (!from) return `新增 ${name}：${to.数量}`
    return Object.keys(to)
      .map((what) => ({ what, was: from[what] ?? '无', is: to[what] }))
      .filter(({ was, is }) => was !== is)
      .map(({ what, was, is }) => `${name} ${what}：${was} → ${is}`.trim())
  })
}

/**
 * Whether a record is still as the auditor has read it, as others can change it until it is audited. If not,
 * tells the auditor what has changed, and passes the new record to `take` for another decision.
 */
export async function isUnchanged<Audited extends Comparable>(
  known: Comparable,
  read: () => Promise<Audited | undefined>,
  take: (now: Audited) => unknown,
): Promise<boolean> {
  const now = await readLatest('请求中...', read)
  if (!now) {
    reportMissingRecord()
    return false
  }
  const changes = changesOf(known, now)
  if (!changes.length) return true
  take(now)
  await tell({ title: '内容刚刚被修改，请重新审核', message: changes.join('\n') })
  return false
}
