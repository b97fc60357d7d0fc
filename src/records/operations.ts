/** What one call to a server asks and answers. `reply` is the payload inside the envelope. */
export interface Operation<Request, Reply> {
  request: Request
  reply: Reply
}

/** What every list page asks, beside the conditions of its own. */
export interface PageQuery {
  PageNum: number
  PageSize: number
  Keyword: string
  StoreID?: number | string | null
  BillSTime?: string
  BillETime?: string
}

export interface Page<Row> {
  ArrayData: Row[]
  TotalCount: number
  CurrentPageSize: number
  CurrentPageNum: number
}

/** A list that the server answers page by page; `Where` holds its own conditions. */
export type PagedOperation<Row, Where = unknown> = Operation<Partial<PageQuery> & Where, Page<Row>>

/** An operation without conditions or payload. */
export type Nothing = Record<string, never>
