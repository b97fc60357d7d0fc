import type { Card } from '@/components/card'
import type { Toned } from '@/components/Facts.vue'
import type { PagedPath, RowOf } from '@/components/list/listQuery'
import type { Check } from '@/utils/forms/checks'
import type { EntryOptions } from '@/utils/forms/entry'

/** A field of a book's form. Required, unless it is optional. */
export type BookField<Entry = Record<string, unknown>> = {
  label: string
  /** Placeholder, if the label doesn't say enough. */
  hint?: string
  isOptional?: boolean
  /** For a field that only some records have. */
  isShown?: (entry: Entry) => boolean
} & (
  | { as?: 'text' }
  | { as: 'number'; unit?: string }
  /** One or several people. `id` is the field for their `StaffID`s. */
  | { as: 'staff' | 'staffs'; id: keyof Entry & string }
  | { as: 'date' | 'time'; title?: string }
  /** The plan of a training. Its id goes into `TitleID`. */
  | { as: 'plan' }
  /** The first option of a `result` is preset. Cards show it beside their title. */
  | { as: 'result' | 'choice'; options: readonly string[] }
)

/** A book in which staff keep records of one kind while they work. Records are never changed later. */
export interface RecordBook<P extends PagedPath, Entry extends object = Partial<RowOf<P>>> {
  list: P
  card: (row: RowOf<P>) => Card
  /** Title of the form. */
  title: string
  fields: { [Name in keyof Entry]?: BookField<Entry> }
  /** Initial values of a new record, besides preset results. */
  initial?: () => Partial<Entry>
  /** The form has no field for pictures. */
  hasNoPictures?: boolean
  checks?: EntryOptions<Entry>['checks']
  lines?: EntryOptions<Entry>['lines']
  save: (entry: Entry) => Promise<unknown>
  successText: string
}

/** Infers the type of the records from the list's path. */
export const recordBook = <P extends PagedPath>(book: RecordBook<P>) => book

const goodResults = ['正常', '合格', '良好', '优秀', '验收通过']

/** Colours a result by whether it is good. */
export const resultOf = (text: string): Toned => ({
  text,
  tone: goodResults.includes(text) ? 'good' : 'bad',
})

export const checkResults = ['正常', '异常', '其他'] as const

/** Requires a remark if something is wrong. */
export const requireRemark = ({
  CheckResult,
  Remark,
}: {
  CheckResult?: string
  Remark?: string
}): Check[] => [
  [CheckResult === '正常' || Remark, '检测结果非【正常】情况下需输入备注信息记录情况', '备注信息'],
]
