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

/** Asked by lists that name their range also when it has no end and no beginning: as empty texts. */
export type BillRange = Required<Pick<PageQuery, 'BillSTime' | 'BillETime'>>

export interface Page<Row> {
  ArrayData: Row[]
  TotalCount: number
  CurrentPageSize: number
  CurrentPageNum: number
}

declare const whole: unique symbol

/**
 * A record that goes back as it came, with all that it holds, and with the changes that its type names. The
 * servers know more fields than this app does.
 */
export type Whole<Row> = Row & { [whole]?: never }

/** A list that the server answers page by page; `Where` holds its own conditions. */
export type PagedOperation<Row, Where = unknown> = Operation<Partial<PageQuery> & Where, Page<Row>>

/** What changes a record: all of it as it came, with its id and whatever is new. */
export type Change<Row, Id extends keyof Row> = Whole<Partial<Row> & Pick<Row, Id>>

/** A record of which some servers leave out a field: what is missing is not 0 or empty, but untold. */
export type Untold<Row, Key extends keyof Row> = Omit<Row, Key> & Partial<Pick<Row, Key>>

/** The same for lists that are asked by nothing but their pages and `Where`. */
export type PlainPages<Row, Where> = Operation<
  Partial<Pick<PageQuery, 'PageNum' | 'PageSize'>> & Where,
  Page<Row>
>

/** An operation without conditions or payload. */
export type Nothing = Record<string, never>
