/** Request and reply of a server operation. `reply` is the payload inside the envelope. */
export interface Operation<Request, Reply> {
  request: Request
  reply: Reply
}

/** What every paged list is queried by, in addition to its own conditions. */
export interface PageQuery {
  PageNum: number
  PageSize: number
  Keyword: string
  StoreID?: number | string | null
  BillSTime?: string
  BillETime?: string
}

/** For lists that require both ends of the range: without a range, they are empty texts. */
export type BillRange = Required<Pick<PageQuery, 'BillSTime' | 'BillETime'>>

export interface Page<Row> {
  ArrayData: Row[]
  TotalCount: number
  CurrentPageSize: number
  CurrentPageNum: number
}

declare const whole: unique symbol

/**
 * A record that is sent back with all fields it came with, plus the changes named by its type. Servers know
 * more fields than this app does.
 */
export type Whole<Row> = Row & { [whole]?: never }

/** A list that the server returns page by page. `Where` holds its own conditions. */
export type PagedOperation<Row, Where = unknown> = Operation<Partial<PageQuery> & Where, Page<Row>>

/** A change to a record: all its fields as received, including the id, with the new values. */
export type Change<Row, Id extends keyof Row> = Whole<Partial<Row> & Pick<Row, Id>>

/** A record for which some servers omit a field. If it is missing, it is unknown rather than 0 or empty. */
export type WithOptional<Row, Key extends keyof Row> = Omit<Row, Key> & Partial<Pick<Row, Key>>

/** Like `PagedOperation`, for lists that take only page and size besides `Where`. */
export type PlainPages<Row, Where> = Operation<
  Partial<Pick<PageQuery, 'PageNum' | 'PageSize'>> & Where,
  Page<Row>
>

/** An empty request. */
export type Nothing = Record<string, never>
