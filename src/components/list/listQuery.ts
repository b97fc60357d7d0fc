import { nextTick, reactive } from 'vue'
import type { Path, Request } from '@/records'
import type { BillRange, Page, PageQuery } from '@/records/operations'
import { billRange } from '@/utils/QLib/dates'
import { findRow, type ListPath, type Paging, type RowOf, readAllRows } from '@/utils/servers/pages'
import { useRenewal } from '@/utils/servers/renewal'
import { emptyTexts, isWholeList } from '@/utils/servers/replies'
import { Post, type RequestOptions } from '@/utils/servers/request'
import { usePaging } from './paging'

export type { ListPath, PagedPath, RowOf } from '@/utils/servers/pages'

/** The conditions that a screen sets for its list. The date range is left to the user. */
export type Where<P extends Path> = Omit<Request<P>, keyof BillRange> & Partial<BillRange>

/** A range that includes both days. Empty texts stand for no range. */
export interface DateRange {
  STime: string
  ETime: string
}

export const noRange = (): DateRange => ({ STime: '', ETime: '' })

export interface ListProps<P extends ListPath, Row> {
  queryUrl: P
  /**
   * The screen's own conditions. Changes take effect when page 1 is loaded. With a `PageSize` of
   * `ALL_ROWS` or more, the whole list is loaded at once.
   */
  queryWhere?: Where<P>
  isFilterKeyword?: boolean
  isFilterDate?: boolean
  /** Transforms each row of a paged reply before it is stored. */
  dataTransform?: (row: RowOf<P>) => Row
  noDataTip?: string
}

/** Screens that want at least this many rows want all of them. */
const ALL_ROWS = 100

/** The paged query behind a list, with the user's filters and the received rows. */
export function useListQuery<P extends ListPath, Row extends RowOf<P>>(
  props: ListProps<P, Row> & { queryConfig?: RequestOptions },
) {
  const query = reactive({
    Keyword: '',
    /** Undefined until an organisation is chosen, null once the choice is cleared. */
    StoreID: undefined as number | string | null | undefined,
    range: noRange(),
  })

  function currentRequest() {
    const { Keyword, StoreID, range } = query
    const dates = range.STime && billRange(range.STime, range.ETime)
    return {
      queryUrl: props.queryUrl,
      fields: { Keyword, StoreID, ...dates, ...props.queryWhere },
    }
  }

  const { PageSize = 10 }: Partial<PageQuery> = props.queryWhere ?? {}

  type Query = ReturnType<typeof currentRequest>
  async function ask(page: Paging, { queryUrl, fields }: Query): Promise<Page<Row> | Row[]> {
    // Some operations require a text for each filter, even if none was chosen.
    const query = { ...(await emptyTexts(queryUrl)), ...fields }
    if (PageSize >= ALL_ROWS) {
      // Some servers refuse an empty keyword where they expect one large page.
      const asked = { ...query, Keyword: fields.Keyword || undefined } as Request<P>
      return readAllRows(queryUrl, asked, props.queryConfig) as Promise<Row[]>
    }
    const paging = (await isWholeList(queryUrl)) ? {} : page
    const asked = { ...query, ...paging } as Request<P>
    const reply: unknown = await Post(queryUrl, asked, props.queryConfig)
    const { dataTransform } = props
    if (Array.isArray(reply) || !dataTransform) return reply as Page<Row> | Row[]
    const received = reply as Page<RowOf<P>>
    return { ...received, ArrayData: received.ArrayData.map((row) => dataTransform(row)) }
  }

  const list = usePaging(ask, currentRequest, PageSize)

  /** Runs a search requested by the user. */
  async function Search() {
    // Wait for conditions that the screen changed just before this call.
    await nextTick()
    try {
      await list.show()
      renewal.markUpToDate()
    } catch (error) {
      // Rows of an earlier search must not be mistaken for the result.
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

  /** Reloads the list after a change to its records, keeping its filter, length and position. */
  const Reload = renewal.renew

  /**
   * Shows the first page, for new records or changed conditions of the screen. Any other page is added to the
   * list.
   */
  function LoadData(PageNum = 1) {
    read = () => (PageNum === 1 ? list.show() : list.more(PageNum))
    return renewal.renew()
  }

  /** Returns the current version of a record, wherever it is now; undefined if it is gone. */
  async function find(isWanted: (row: Row) => boolean): Promise<Row | undefined> {
    const { queryUrl, fields } = list.filter ?? currentRequest()
    // A colleague may have changed the name that the keyword matched.
    for (const Keyword of new Set([fields.Keyword, ''])) {
      const filter = { queryUrl, fields: { ...fields, Keyword } }
      const found = await findRow((page) => ask(page, filter), isWanted, 100)
      if (found) return found
    }
  }

  return { query, list, renewal, Search, LoadData, Reload, find }
}
