import { type Id, isSameId } from '@/records/ids'
import type { Page, PageQuery } from '@/records/operations'
import { store } from '@/store'

/** A row as passed on by choosers. `Selected` is 1 while it is chosen. */
export type Choice<Row> = Row & { Selected?: 0 | 1 }

export type WantedPage = Pick<PageQuery, 'PageNum' | 'PageSize' | 'Keyword'>

/** Returns the selection after a tap on an entry: ticked ones are removed, others are added or replace it. */
export function toggled<Entry>(
  selection: readonly Entry[],
  entry: Entry,
  idOf: (entry: Entry) => Id,
  isMultiple = false,
): Entry[] {
  const others = selection.filter((other) => !isSameId(idOf(other), idOf(entry)))
  if (others.length < selection.length) return others
  return isMultiple ? [...selection, entry] : [entry]
}

/**
 * Returns how many rows fit into the window beside everything else. Heights are in pixels. Low windows of
 * computers scroll, as turning pages of one or two rows takes longer.
 */
export function rowsThatFit(rowHeight: number, otherHeight: number) {
  const { windowHeight = innerHeight, statusBarHeight = 0 } = store.DeviceInfo
  return Math.max(5, Math.floor((windowHeight - statusBarHeight - otherHeight) / rowHeight))
}

export async function mapRows<Row, Changed>(
  reply: Promise<Page<Row>>,
  change: (row: Row) => Changed,
): Promise<Page<Changed>> {
  const page = await reply
  return { ...page, ArrayData: page.ArrayData.map(change) }
}
