import type { Card } from '@/components/card'
import { type Fact, toned } from '@/components/Facts.vue'
import { goodsFacts } from '@/features/stock/goodsCards'
import type { StoredPackage } from '@/records/productStock'
import { masked, tell, toast } from '@/screen'

type Values = Record<string, string | number | null | undefined>

/** What an auditor decides about. */
export interface AuditedRecord {
  /** Names, dates and addresses, as he reads them. */
  about: Record<string, Fact>
  lines: Card[]
  /**
   * What counts for goods and money, never rounded: of each thing by its name, of the whole without one.
   * Nothing that moves by itself: it would have him decide anew for ever.
   */
  said: [name: string, values: Values][]
}

type Goods = Pick<StoredPackage, 'Name' | 'ProductPackageName' | 'Type' | 'Brand' | 'PackageUnit'>

type Known = Pick<AuditedRecord, 'about' | 'said'>

/** What a line says of its goods. */
export const goodsSaid = (
  goods: Goods,
  count: number,
  price: number,
  more: Values,
): Known['said'][number] => [
  goods.Name,
  { 数量: `${count}${goods.PackageUnit}`, 单价: `¥${price}`, ...goodsFacts(goods), ...more },
]

/** Things of one name are told together. */
function byName({ about, said }: Known) {
  const facts = Object.entries(about).map(([what, fact]) => [what, toned(fact).text])
  const all = new Map<string, Record<string, string>>()
  for (const [name, values] of [['', Object.fromEntries(facts)] as const, ...said]) {
    const known = all.get(name) ?? {}
    for (const [what, value] of Object.entries(values)) {
      const text = String(value ?? '') || '无'
      known[what] = what in known ? `${known[what]}、${text}` : text
    }
    all.set(name, known)
  }
  return all
}

/** What is different by now, a line each. */
export function changesOf(before: Known, now: Known): string[] {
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
 * Nobody approves what he hasn't read: until a record is audited, others can change it. Then the auditor is
 * told what is different, `take` shows the record as it is now, and he decides again.
 */
export async function isAsRead<Audited extends Known>(
  known: Known,
  read: () => Promise<Audited | undefined>,
  take: (now: Audited) => unknown,
): Promise<boolean> {
  const now = await masked('请求中...', read)
  if (!now) {
    toast.bad('记录已不存在，可能已被删除')
    return false
  }
  const changes = changesOf(known, now)
  if (!changes.length) return true
  take(now)
  await tell({ title: '内容刚刚被修改，请重新审核', message: changes.join('\n') })
  return false
}
