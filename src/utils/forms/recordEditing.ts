import type { Ref } from 'vue'
import type { Id } from '@/records/ids'
import { agrees, handOver, irreversible, takeHandedOver, toast, usePage } from '@/screen'
import { ToUrl } from '../navigation'
import { IsSelfOrg } from '../organisations'
import type { EntryOptions } from './entry'
import { usePopupForm } from './popupForm'

interface ListedRecords<Row> {
  /** What messages call a record, such as 库房信息. */
  word?: string
  /** The id field, which only stored records have. */
  id: keyof Row
  /** If absent, records can't be deleted. */
  remove?: (row: Row) => Promise<unknown>
  /** The organisation that owns a record, where each keeps its own. */
  organisationOf?: (row: Row) => Id
  /** The question before a record is deleted, and the message afterwards. */
  removal?: string | ((row: Row) => string)
  removed?: string
}

interface PopupRecords<Row>
  extends ListedRecords<Row>,
    Pick<EntryOptions<Partial<Row>>, 'checks' | 'confirm' | 'save'> {
  initial: () => Partial<Row>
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

/** Lets users add, edit and delete records in a popup of the page that lists them. */
export function useEditingInPopup<Row extends object>(list: List<Row>, records: PopupRecords<Row>) {
  const { word = '', id, initial, checks, confirm, save } = records

  const form = usePopupForm<Partial<Row>>(initial, {
    checks,
    confirm,
    latest: async (fields) => list.value?.Latest(fields as Row, id),
    // The first two texts are a record's name and a distinguishing detail. None of these records has secrets.
    about: (fields) => Object.values(fields).filter(isText).slice(0, 2).join(' '),
    saving: '请求中...',
    save,
    onSaved(fields) {
      toast.good(`${word}${fields[id] ? '编辑' : word ? '新增' : '创建'}成功`)
      list.value?.Reload()
    },
  })
  usePage().onTitleButton('新增', () => form.open())
  const rowActions = useRowActions(list, records, (now) => form.edit(now))
  return { form, fields: form.fields, rowActions }
}

/**
 * Like `useEditingInPopup`, but `formPage` is the address of a page with the form. That page gets its record
 * from `editedRecord`, and reports a change to the list by an event.
 */
export function useEditingOnPage<Row extends object>(
  list: List<Row>,
  formPage: string,
  records: ListedRecords<Row>,
) {
  const create = () => ToUrl(formPage)
  usePage().onTitleButton('新增', create)
  const rowActions = useRowActions(list, records, (now, latest) =>
    editOnPage(formPage, now, latest),
  )
  return { create, rowActions }
}

interface Edited<Row> {
  record?: Row
  latest?: Latest<Row>
}

export function editOnPage<Row>(
  formPage: string,
  record: Row,
  latest: Latest<Row>,
  params: Record<string, string> = {},
) {
  handOver(formPage, { record, latest } satisfies Edited<Row>)
  return ToUrl(formPage, { CacheTag: formPage, ...params })
}

/** Returns the record that this page was opened to edit; an empty object if it creates a new one. */
export const editedRecord = <Row>(): Edited<Row> =>
  takeHandedOver<Edited<Row>>(usePage<{ CacheTag: string }>().params.CacheTag ?? '') ?? {}

/** Returns the actions for a row. They are disabled for records of other organisations. */
function useRowActions<Row extends object>(
  list: List<Row>,
  { word = '', id, remove, organisationOf, removal, removed }: ListedRecords<Row>,
  edit: Open<Row>,
) {
  async function askToRemove(row: Row) {
    const message = typeof removal === 'function' ? removal(row) : (removal ?? '确定删除此条信息？')
    if (!(await agrees({ message, danger: 'confirm' }))) return
    await remove?.(row)
    toast.good(removed ?? `${word}删除成功`)
    list.value?.Reload()
  }

  return (row: Row) => {
    const isOwn = !organisationOf || IsSelfOrg(organisationOf(row))
    return {
      编辑: isOwn && (() => list.value?.Edit(row, id, edit)),
      删除: remove && isOwn && irreversible(() => askToRemove(row)),
    }
  }
}
