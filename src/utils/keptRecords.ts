import type { Ref } from 'vue'
import type { Id } from '@/records/ids'
import { agrees, toast, usePage } from '@/screen'
import { type FormOptions, useForm } from './form'
import { IsSelfOrg } from './pageFunctions'

interface KeptRecords<Row> extends Pick<FormOptions<Partial<Row>>, 'checks' | 'save'> {
  /** What a record is called when something has happened to it, such as 库房信息. */
  word?: string
  /** The field that only stored records have. */
  id: keyof Row
  /** The fields of a new one. */
  initial: Partial<Row>
  /** How the form shows a stored one. */
  edited?: (row: Row) => Partial<Row>
  remove: (row: Row) => Promise<unknown>
  /** Whose the record is, where organisations keep their own. */
  organisationOf?: (row: Row) => Id
  /** The question before a record is deleted, and what is said when it is. */
  removal?: string
  removed?: string
}

interface KeptList<Row> {
  Reload(): unknown
  Edit<Id extends keyof Row>(row: Pick<Row, Id>, id: Id, open: (now: Row) => unknown): unknown
}

/** Records that are added, edited and deleted on the page that lists them. */
export function useKeptRecords<Row extends object>(
  list: Readonly<Ref<KeptList<Row> | null>>,
  records: KeptRecords<Row>,
) {
  const {
    word = '',
    id,
    initial,
    edited = (row) => row,
    removal = '确定删除此条信息？',
    removed = `${word}删除成功`,
    organisationOf,
  } = records
  const page = usePage()

  function tell(success: string) {
    toast(success)
    list.value?.Reload()
  }

  const form = useForm<Partial<Row>>(initial, {
    checks: records.checks,
    saving: '请求中...',
    save: records.save,
    saved: (fields) => tell(`${word}${fields[id] ? '编辑' : word ? '新增' : '创建'}成功`),
  })
  page.onTitleButton('新增', () => form.open())

  async function remove(row: Row) {
    if (!(await agrees({ message: removal, danger: 'confirm' }))) return
    await records.remove(row)
    tell(removed)
  }

  /** The ways to change a record; those of other organisations are closed. */
  function changes(row: Row) {
    const isOwn = !organisationOf || IsSelfOrg(organisationOf(row))
    return {
      编辑: isOwn && (() => list.value?.Edit(row, id, (now) => form.open(edited(now)))),
      删除: isOwn && (() => remove(row)),
    }
  }

  return { form, fields: form.fields, changes }
}
