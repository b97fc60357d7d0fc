import { computed, type Ref, shallowRef, watch } from 'vue'
import type { Statement } from '@/platform/database'
import type { Id } from '@/records/ids'
import type { ScannedCode } from '@/records/saleOut'
import { address, agrees, type PageParams, readAddress, tell, toast, usePage } from '@/screen'
import { SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import { CurrentStoreID } from '@/utils/organisations'
import { formatDate, formatTime } from '@/utils/QLib/dates'
import { refuseScan, ShowToast } from '@/utils/QLib/feedback'
import type { Booking } from '@/utils/TaskManager/booking'
import type { Removal } from '@/utils/TaskManager/refusedGoods'
import {
  markAnswered,
  readUnanswered,
  type SentGoods,
  taskNotesDeletion,
  unanswered,
} from '@/utils/TaskManager/requestNotes'
import { submitGoods } from '@/utils/TaskManager/submitGoods'
import { codesNote, findTask } from '@/utils/TaskManager/taskOrgs'
import { traceInBackground } from '@/utils/TaskManager/unansweredGoods'

const createHeads = sql`CREATE TABLE IF NOT EXISTS "PageScan" (
  "Page" TEXT NOT NULL PRIMARY KEY,
  "Head" TEXT
)`

export const pageCodeTable = (Page: string) => `PageScan_${Page}`

export const createPageCodes = (Page: string) =>
  sql`CREATE TABLE IF NOT EXISTS ${table(pageCodeTable(Page))} (
    "Code" TEXT NOT NULL PRIMARY KEY,
    "Row" TEXT,
    "CreateTime" TEXT
  )`

/** Returns the parameters of the pages at this path that have codes on this device. */
export async function pagesWithCodes(path: string): Promise<PageParams[]> {
  await SqlHelper.ExecuteSql(createHeads)
  const stored = await SqlHelper.QuerySql<{ Page: string }>(
    sql`SELECT Page FROM PageScan WHERE Page LIKE ${`${path}?%`}`,
  )
  const counts = await Promise.all(
    stored.map(async ({ Page }) => {
      await SqlHelper.ExecuteSql(createPageCodes(Page))
      return SqlHelper.QueryTableCount(pageCodeTable(Page))
    }),
  )
  return stored.filter((_, index) => counts[index]).map(({ Page }) => readAddress(Page).params)
}

/** The codes that a page has scanned, as they were sent. The page takes the place of a task. */
export interface ScannedCodes extends SentGoods {
  Codes: string[]
  /** JSON of the page's `head`. */
  Head?: string
}

export interface PageScan<Request extends ScannedCodes, Row = unknown>
  extends Omit<Booking<Request>, 'record' | 'reload' | 'runExclusively'> {
  /** What the user has chosen on the page besides the codes. */
  head?: Ref<object>
  /** Restores the initial values of `head`. */
  resetHead?: () => void
  /** Codes with the same key count as the same. */
  key?: (code: string) => string
  /** Whether each bill replaces the last one, and must name all its codes again, as a stock count does. */
  replacesLast?: boolean
  /**
   * For editable rows: returns what remains to be submitted of a row after it was sent, or `unsaved` if it
   * was edited since and another submission can't make up for that.
   */
  remainderOf?: (row: Row, sent: Request) => Row | 'unsaved' | undefined
  booked?: (reply: unknown) => unknown
}

/**
 * Collects codes on a page without making a task of them. They stay on this device, even if the app restarts,
 * until they are booked or the user gives them up. A page may be open more than once, so each copy reads the
 * table when it comes to the front, and before it submits.
 */
export function usePageScan<
  Row extends { Code: string },
  Request extends ScannedCodes = ScannedCodes,
>({
  head,
  resetHead,
  key = (code) => code,
  replacesLast,
  remainderOf,
  booked,
  ...bookingOptions
}: PageScan<Request, Row>) {
  const page = usePage()
  const { PageName: _, ...record } = page.params
  const keyIn = (OrgID: Id) =>
    address(page.address.split('?')[0], { ...record, ...(OrgID && { OrgID }) })
  /**
   * The key of this page's codes. Each record that the page is opened for has its own, and so does each
   * organisation, as the servers book all codes in the current one.
   */
  let Page = keyIn(CurrentStoreID())
  /** The scanned rows by key, oldest first. */
  const rows = new Map<string, Row>()
  /** The same rows for the screen, newest first. */
  const shown = shallowRef<Row[]>([])

  const codes = () => table(pageCodeTable(Page))
  /** Names the organisation in the key, as the user may have left it. */
  const orgNote = () =>
    codesNote(Page, pageCodeTable(Page), readAddress(Page).params.OrgID ?? CurrentStoreID())
  const deleteRow = (Code: string) => sql`DELETE FROM ${codes()} WHERE Code = ${Code}`
  const store = (row: Row) =>
    sql`UPDATE ${codes()} SET Row = ${JSON.stringify(row)} WHERE Code = ${key(row.Code)}`
  const headText = () => JSON.stringify(head?.value)
  const storeHead = () =>
    sql`INSERT OR REPLACE INTO PageScan (Page, Head) VALUES (${Page}, ${headText()})`

  function show() {
    shown.value = [...rows.values()].reverse()
  }

  /** Reads the stored rows, and returns when the last one was scanned. */
  async function load() {
    const stored = await SqlHelper.QuerySql<{ Code: string; Row: string; CreateTime: string }>(
      sql`SELECT Code, Row, CreateTime FROM ${codes()} ORDER BY rowid`,
    )
    rows.clear()
    for (const { Code, Row } of stored) rows.set(Code, JSON.parse(Row))
    show()
    return stored[stored.length - 1]?.CreateTime
  }

  let isRestored = false
  async function restore() {
    const old = keyIn('')
    await SqlHelper.ExecuteSql([createPageCodes(old), ...codesNote(old, pageCodeTable(old))])
    const { here = keyIn(CurrentStoreID()), origin, elsewhere } = await findTask(keyIn)
    Page = here
    await SqlHelper.ExecuteSql([createHeads, createPageCodes(Page)])
    const time = await load()
    const isFirst = !isRestored
    isRestored = true
    // No codes are left, so forget what was chosen for them: it doesn't apply to the next ones.
    if (!time) {
      if (isFirst && elsewhere)
        toast(`另有扫码记录属于${elsewhere}，切换组织后可继续`, { duration: 5000 })
      return clear()
    }
    const text = await SqlHelper.QuerySqlScalar<string>(
      sql`SELECT Head FROM PageScan WHERE Page = ${Page}`,
    )
    if (head && text && text !== headText()) head.value = { ...head.value, ...JSON.parse(text) }
    await readUnanswered()
    const when = formatDate(time, 'M月D日HH:mm')
    const state = unanswered.has(Page) ? '上次提交未收到答复' : '尚未提交'
    if (isFirst)
      toast(`已恢复${when}${origin && `在${origin}`}的扫码记录，${state}`, { duration: 5000 })
    traceInBackground(booking, [{ TaskID: Page }])
  }

  page.onShow(() => page.betweenScans(restore))
  // The user may choose something before the table was created.
  if (head) watch(head, () => SqlHelper.ExecuteSql([createHeads, storeHead()]), { deep: true })

  /** Stores a row. If there is one with the same code, keeps and returns that instead. */
  async function add(row: Row): Promise<Row | undefined> {
    // That may have failed when the page opened, as another window held the database.
    if (!isRestored) await restore()
    const Code = key(row.Code)
    const known = rows.get(Code)
    if (known) return known
    const CreateTime = formatTime(new Date())
    const isFirst = rows.size === 0
    // The page may still have the key of an organisation that the user has left.
    if (isFirst) Page = keyIn(CurrentStoreID())
    const stored = await SqlHelper.StoreNew(
      [
        ...(isFirst ? [createPageCodes(Page)] : []),
        sql`INSERT INTO ${codes()} (Code, Row, CreateTime)
          VALUES (${Code}, ${JSON.stringify(row)}, ${CreateTime})`,
        ...(isFirst ? orgNote() : []),
        ...(head && isFirst ? [storeHead()] : []),
      ],
      sql`SELECT Code FROM ${codes()} WHERE Code = ${Code}`,
    )
    if (stored) {
      await load()
      return rows.get(Code)
    }
    rows.set(Code, row)
    shown.value = [row, ...shown.value]
  }

  async function remove(code: string) {
    await SqlHelper.ExecuteSql([deleteRow(key(code)), ...orgNote()])
    rows.delete(key(code))
    show()
  }

  async function clear() {
    await SqlHelper.ExecuteSql([
      sql`DELETE FROM PageScan WHERE Page = ${Page}`,
      sql`DELETE FROM ${codes()}`,
      ...taskNotesDeletion(Page),
    ])
    markAnswered(Page)
    rows.clear()
    show()
  }

  page.onBackPress(() => {
    if (rows.size === 0) return false
    askToLeave()
    return true
  })

  async function askToLeave() {
    const isSent = unanswered.has(Page)
    const isLeaving = await agrees({
      title: '退出提示',
      message: isSent
        ? '上次提交未收到答复，可能已经生效，再次提交即可确认结果。是否仍要放弃扫码记录并退出'
        : '您存在未提交的扫码记录，是否需要提交后再退出',
      confirmText: '放弃并退出',
      cancelText: '暂不退出',
      danger: 'confirm',
      main: 'cancel',
    })
    if (!isLeaving) return
    await page.betweenScans(clear).finally(page.close)
  }

  /** Returns what is left to submit of each row once the request is booked. */
  function leftOf(sent: Request) {
    const keys = new Set(sent.Codes.map(key))
    return [...rows].map(([Code, row]) => ({
      Code,
      row,
      left: keys.has(Code) ? remainderOf?.(row, sent) : row,
    }))
  }

  const booking: Booking<Request> = {
    ...bookingOptions,
    // Another copy of the page may be changing the codes. Each looks again when it comes to the front.
    runExclusively: async (record) => page.isFront.value && page.betweenScans(record),
    record(sent): Statement[] {
      const changes = leftOf(sent).filter(({ row, left }) => left !== row)
      if (replacesLast && changes.length < rows.size) return orgNote()
      return [
        ...changes.map(({ Code, left }) =>
          left && left !== 'unsaved' ? store(left) : deleteRow(Code),
        ),
        sql`DELETE FROM PageScan WHERE Page = ${Page} AND NOT EXISTS (SELECT 1 FROM ${codes()})`,
        ...orgNote(),
      ]
    },
    async reload(sent, reply) {
      const isUnsaved =
        leftOf(sent).some(({ left }) => left === 'unsaved') ||
        (sent.Head ?? headText()) !== headText()
      // Tell the user before reloading, so that they still see their changes behind the notice.
      if (isUnsaved)
        await tell({ title: '请核对', tone: 'bad', message: '上次提交已生效，之后的修改没有保存' })
      // If the rest can't be read, the goods are booked even so, and must not be submitted again.
      rows.clear()
      await load().catch(() => {})
      // The page stays open if an earlier submission turns out to be booked. The next codes start afresh.
      if (rows.size === 0) resetHead?.()
      await booked?.(reply)
    },
  }

  return {
    count: computed(() => shown.value.length),
    shown,
    find: (code: string) => rows.get(key(code)),
    /** Returns when the first of the codes was scanned. */
    firstScanTime: () =>
      SqlHelper.QuerySqlScalar<string>(sql`SELECT min(CreateTime) FROM ${codes()}`),

    add,

    /** For screens that only collect codes: stores a code in its turn, and tells the user the result. */
    take: (row: Row) => async () => {
      if (await add(row)) return void refuseScan('重复扫码')
      ShowToast.good('扫描成功', 'tts')
    },

    async change(row: Row) {
      await SqlHelper.ExecuteSql(store(row))
      rows.set(key(row.Code), row)
      show()
    },

    remove,
    clear,

    /**
     * Submits the scanned codes. Returns true once all of them are booked. If an earlier, unanswered
     * submission turns out to be booked, the codes added since remain, and the user is told.
     */
    async submit(
      prepare: (book: (request: Omit<Request, 'TaskID'>) => Promise<boolean>) => Promise<unknown>,
      /** How to remove refused codes, where the servers name a code differently than its row does. */
      { find, remove: takeOut }: Removal = {
        find: async (code) => rows.get(key(code)) as Partial<ScannedCode> | undefined,
        remove,
      },
    ): Promise<boolean> {
      let isBooked = false
      await page.afterAllScans(async () => {
        await load()
        isBooked = await submitGoods(
          booking,
          Page,
          (book) =>
            prepare((request) => book({ ...request, TaskID: Page, Head: headText() } as Request)),
          {
            find,
            async remove(code) {
              await takeOut(code)
              ShowToast.good('删除成功,请重新提交', 'tts')
            },
          },
        )
        return isBooked || unanswered.has(Page)
      })
      if (isBooked && rows.size > 0) toast.bad('上次提交之后新增的内容尚未提交，请继续提交')
      return isBooked && rows.size === 0
    },
  }
}
