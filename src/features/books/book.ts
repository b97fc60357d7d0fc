import type { Card } from '@/components/card'
import type { Toned } from '@/components/Facts.vue'
import type { PagedPath, RowOf } from '@/components/list/listQuery'
import type { EntryOptions } from '@/utils/entry'

/** A field of a book's form. It must be filled, unless it is optional. */
export type BookField<Entry = Record<string, unknown>> = {
  label: string
  /** What to do with it, where the label doesn't say it all. */
  hint?: string
  isOptional?: boolean
  /** For a field that only some records have. */
  isShown?: (entry: Entry) => boolean
} & (
  | { as?: 'text' }
  | { as: 'number'; unit?: string }
  /** One or several people; `id` is the field for what their `StaffID`s are. */
  | { as: 'staff' | 'staffs'; id: keyof Entry & string }
  | { as: 'date' | 'time'; title?: string }
  /** The plan that a training was held for; its id goes into `TitleID`. */
  | { as: 'plan' }
  /** The first of the results is the usual one. */
  | { as: 'result' | 'choice'; options: readonly string[] }
)

/** A book in which the staff note one kind of records while they work. Nobody changes them later. */
export interface RecordBook<P extends PagedPath, Entry extends object = Partial<RowOf<P>>> {
  list: P
  card: (row: RowOf<P>) => Card
  /** Over the form. */
  title: string
  fields: { [Name in keyof Entry]?: BookField<Entry> }
  /** What a new record begins with, beside its usual results. */
  initial?: Partial<Entry>
  /** Without a field for pictures. */
  hasNoPictures?: boolean
  checks?: EntryOptions<Entry>['checks']
  lines?: EntryOptions<Entry>['lines']
  save: (entry: Entry) => Promise<unknown>
  /** What is said when a record has been stored. */
  saved: string
}

/** Lets the list's path say what the records are. */
export const recordBook = <P extends PagedPath>(book: RecordBook<P>) => book

/** A result in the colour of what it says. */
export const resultOf = (text: string, good = '正常'): Toned => ({
  text,
  tone: text === good ? 'good' : 'bad',
})

export const checkResults = ['正常', '异常', '其他'] as const

/** Whoever finds something wrong says what. */
export const explained = ({
  CheckResult,
  Remark,
}: {
  CheckResult?: string
  Remark?: string
}): [unknown, string, string][] => [
  [CheckResult === '正常' || Remark, '检测结果非【正常】情况下需输入备注信息记录情况', '备注信息'],
]
