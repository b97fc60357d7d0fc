import type { Ref } from 'vue'
import type { Id } from '@/records/ids'
import { agrees, forGood, handOver, takeOver, toast, usePage } from '@/screen'
import type { EntryOptions } from './entry'
import { ToUrl } from './navigation'
import { IsSelfOrg } from './organisations'
import { usePopupForm } from './popupForm'

interface ListedRecords<Row> {
  /** What a record is called when something has happened to it, such as 库房信息. */
  word?: string
  /** The field that only stored records have. */
  id: keyof Row
  /** Without it, records can't be deleted. */
  remove?: (row: Row) => Promise<unknown>
  /** Whose the record is, where organisations keep their own. */
  organisationOf?: (row: Row) => Id
  /** The question before a record is deleted, and what is said when it is. */
  removal?: string
  removed?: string
}

interface KeptRecords<Row>
  extends ListedRecords<Row>,
    Pick<EntryOptions<Partial<Row>>, 'checks' | 'confirm' | 'save'> {
  /** The fields of a new record. */
  initial: Partial<Row>
}

type Latest<Row> = () => Promise<Row | undefined>
type Open<Row> = (now: Row, latest: Latest<Row>) => unknown

interface RecordList<Row> {
  Reload(): unknown
  Edit<Id extends keyof Row>(row: Pick<Row, Id>, id: Id, open: Open<Row>): unknown
  Latest<Id extends keyof Row>(row: Pick<Row, Id>, id: Id): Promise<Row | undefined>
}

type List<Row> = Readonly<Ref<RecordList<Row> | null>>

const isText = (value: unknown) => typeof value === 'string' && value !== ''

/** Records that are added, edited and deleted on the page that lists them. */
export function useKeptRecords<Row extends object>(list: List<Row>, records: KeptRecords<Row>) {
  const { word = '', id, initial, checks, confirm, save } = records

  const form = usePopupForm<Partial<Row>>(initial, {
    checks,
    confirm,
    latest: async (fields) => list.value?.Latest(fields as Row, id),
    // The first two texts are a record's name and what tells it from others; none of these records has a secret.
    about: (fields) => Object.values(fields).filter(isText).slice(0, 2).join(' '),
    saving: '请求中...',
    save,
    saved(fields) {
      toast.good(`${word}${fields[id] ? '编辑' : word ? '新增' : '创建'}成功`)
      list.value?.Reload()
    },
  })
  usePage().onTitleButton('新增', () => form.open())
  const changes = useChanges(list, records, (now) => form.edit(now))
  return { form, fields: form.fields, changes }
}

/**
 * The same for a list whose form is a page of its own, given by its address. That page takes what
 * `editedRecord` gives, and tells the list of a change by an event.
 */
export function useListedRecords<Row extends object>(
  list: List<Row>,
  formPage: string,
  records: ListedRecords<Row>,
) {
  const create = () => ToUrl(formPage)
  usePage().onTitleButton('新增', create)
  const changes = useChanges(list, records, (now, latest) => editOnPage(formPage, now, latest))
  return { create, changes }
}

interface Edited<Row> {
  record?: Row
  /** Reads the record again. */
  latest?: Latest<Row>
}

/** Opens the page that edits a record. */
export function editOnPage<Row>(
  formPage: string,
  record: Row,
  latest: Latest<Row>,
  params: Record<string, string> = {},
) {
  handOver(formPage, { record, latest } satisfies Edited<Row>)
  return ToUrl(formPage, { CacheTag: formPage, ...params })
}

/** The record for which this page was opened; nothing for a new one. */
export const editedRecord = <Row>(): Edited<Row> =>
  takeOver<Edited<Row>>(usePage<{ CacheTag: string }>().params.CacheTag ?? '') ?? {}

/** Gives the ways to change a record; those of other organisations are closed. */
function useChanges<Row extends object>(
  list: List<Row>,
  { word = '', id, remove, organisationOf, removal, removed }: ListedRecords<Row>,
  edit: Open<Row>,
) {
  async function askToRemove(row: Row) {
    const message = removal ?? '确定删除此条信息？'
    if (!(await agrees({ message, danger: 'confirm' }))) return
    await remove?.(row)
    toast.good(removed ?? `${word}删除成功`)
    list.value?.Reload()
  }

  return (row: Row) => {
    const isOwn = !organisationOf || IsSelfOrg(organisationOf(row))
    return {
      编辑: isOwn && (() => list.value?.Edit(row, id, edit)),
      删除: remove && isOwn && forGood(() => askToRemove(row)),
    }
  }
}
