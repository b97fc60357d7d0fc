import { nextTick, reactive } from 'vue'
import type { Path, Reply, Request } from '@/records'
import type { BillRange, Page, PageQuery } from '@/records/operations'
import { nextDay } from '@/utils/QLib/dates'
import { useRenewal } from '@/utils/renewal'
import { emptyTexts, isWholeList } from '@/utils/replies'
import { Post, type RequestOptions } from '@/utils/request'
import { continues, usePaging } from './paging'

/** The operations that answer page by page. */
export type PagedPath = { [P in Path]: Reply<P> extends Page<unknown> ? P : never }[Path]
/** The operations behind lists: those that answer page by page, and those that answer with the whole list. */
export type ListPath = PagedPath | { [P in Path]: Reply<P> extends unknown[] ? P : never }[Path]
export type RowOf<P extends Path> =
  Reply<P> extends Page<infer Row> ? Row : Reply<P> extends (infer Row)[] ? Row : never

/** What a screen says of its list, whose range is chosen by the user. */
export type Where<P extends Path> = Omit<Request<P>, keyof BillRange> & Partial<BillRange>

/** From the first day to the last one, both counted in; empty texts for no range. */
export interface DateRange {
  STime: string
  ETime: string
}

export const noRange = (): DateRange => ({ STime: '', ETime: '' })

export interface ListProps<P extends ListPath, Row> {
  queryUrl: P
  /** The screen's own conditions; a change takes effect when page 1 is loaded. */
  queryWhere?: Where<P>
  isFilterKeyword?: boolean
  isFilterDate?: boolean
  /** Changes every row of a paged reply before it is kept. */
  dataTransform?: (row: RowOf<P>) => Row
  noDataTip?: string
}

/** How many rows a page has: 10, unless the screen says otherwise. */
const sizeOf = (fields: Partial<PageQuery>) => fields.PageSize ?? 10

/** The paged query behind a list: what the user filters by, and the rows that came back. */
export function useListQuery<P extends ListPath, Row extends RowOf<P>>(
  props: ListProps<P, Row> & { queryConfig?: RequestOptions },
) {
  const query = reactive({
    Keyword: '',
    /** Absent until an organisation is chosen, null once the choice is cleared. */
    StoreID: undefined as number | string | null | undefined,
    range: noRange(),
  })

  function currentRequest() {
    const { Keyword, StoreID, range } = query
    // The servers end a range where its last day begins.
    const dates = range.STime && { BillSTime: range.STime, BillETime: nextDay(range.ETime) }
    return {
      queryUrl: props.queryUrl,
      fields: { Keyword, StoreID, ...dates, ...props.queryWhere },
    }
  }

  type Query = ReturnType<typeof currentRequest>
  async function ask(
    PageNum: number,
    { queryUrl, fields }: Query,
    PageSize = sizeOf(fields),
  ): Promise<Page<Row> | Row[]> {
    const paging = (await isWholeList(queryUrl)) ? {} : { PageNum, PageSize }
    // Some operations want a text for each filter, also where nobody has chosen any.
    const query = { ...(await emptyTexts(queryUrl)), ...fields, ...paging } as Request<P>
    const reply: unknown = await Post(queryUrl, query, props.queryConfig)
    const { dataTransform } = props
    if (Array.isArray(reply) || !dataTransform) return reply as Page<Row> | Row[]
    const page = reply as Page<RowOf<P>>
    return { ...page, ArrayData: page.ArrayData.map((row) => dataTransform(row)) }
  }

  const list = usePaging(
    (PageNum, filter: Query, pages) => ask(PageNum, filter, pages * sizeOf(filter.fields)),
    currentRequest,
  )

  /** What the user asks for himself. */
  async function Search() {
    // Conditions that the screen has changed just before this call are still on their way here.
    await nextTick()
    try {
      await list.show()
      renewal.settle()
    } catch (error) {
      // The rows of an earlier search must not pass for its result.
      if (list.failed && list.rows.length > 0) LoadData()
      throw error
    }
  }

  let read = list.reload
  const renewal = useRenewal(async () => {
    await nextTick()
    await read()
    read = list.reload
  })

  /** Reads the list again after a change to its records. It keeps its filter, its length and its place. */
  const Reload = renewal.renew

  /**
   * Shows the first page, where a new record stands, or what other conditions of the screen bring. Any other
   * page is added to the list.
   */
  function LoadData(PageNum = 1) {
    read = () => (PageNum === 1 ? list.show() : list.more(PageNum))
    return renewal.renew()
  }

  /** A record as it is now, wherever it stands by now. Undefined when it is gone. */
  async function find(isWanted: (row: Row) => boolean): Promise<Row | undefined> {
    const { queryUrl, fields } = list.filter ?? currentRequest()
    // A colleague may have changed the name by which it was found.
    for (const Keyword of new Set([fields.Keyword, ''])) {
      for (let PageNum = 1; ; PageNum++) {
        const reply = await ask(PageNum, { queryUrl, fields: { ...fields, Keyword } }, 100)
        const found = (Array.isArray(reply) ? reply : reply.ArrayData).find(isWanted)
        if (found) return found
        if (Array.isArray(reply) || !continues(reply)) break
      }
    }
  }

  return { query, list, renewal, Search, LoadData, Reload, find }
}
