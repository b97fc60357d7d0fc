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

/** What changes a record: its id with some or all of its fields. */
export type Change<Row, Id extends keyof Row> = Partial<Row> & Pick<Row, Id>

/** A record of which some servers leave out a field: what is missing is not 0 or empty, but untold. */
export type Untold<Row, Key extends keyof Row> = Omit<Row, Key> & Partial<Pick<Row, Key>>

/** An operation without conditions or payload. */
export type Nothing = Record<string, never>
