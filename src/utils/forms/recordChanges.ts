import { withFilesOf } from '../files/uploads'
import { copy } from './copy'
import {
  type LinesOf,
  mergeLines,
  type ReadableLines,
  type RecordLine,
  readableLines,
  savedLines,
  serializeLines,
} from './recordLines'

/** Fields that are compared and merged together, such as a product and its package, by what users call them. */
export type Choices<Fields> = Record<
  string,
  { fields: (keyof Fields)[]; text: (fields: Fields) => string | undefined }
>

/** Part of all forms. Records have a remark under one of these names. */
const remarkChoice: Choices<{ Remark?: string; StoreRemark?: string }> = {
  备注信息: { fields: ['Remark'], text: ({ Remark, StoreRemark }) => Remark ?? StoreRemark },
}

/**
 * The lines and choices of a record as they were `before`, as a colleague has `stored` them, and as this user has
 * `typed` them. `typed` also contains what only the colleague has changed.
 */
export interface Conflict {
  before: ReadableLines
  stored: ReadableLines
  typed: ReadableLines
}

/** Compares versions of a record by what would be sent of them. */
export function recordChanges<Fields extends object>(
  lines: LinesOf<Fields> = {} as LinesOf<Fields>,
  files: (keyof Fields)[] = [],
  ownChoices: Choices<Fields> = {},
) {
  type Name = keyof Fields
  const choices = { ...(remarkChoice as Choices<Fields>), ...ownChoices }
  const lineNames = Object.keys(lines) as Name[]
  const describe = lines as Record<Name, (line: unknown) => RecordLine>
  const rowsIn = (fields: Partial<Fields>, name: Name) => (fields[name] ?? []) as unknown[]
  const linesIn = (fields: Fields, name: Name) => rowsIn(fields, name).map(describe[name])
  const textOf = (fields: Fields): ReadableLines => ({
    ...readableLines(lineNames.flatMap((name) => linesIn(fields, name))),
    ...Object.fromEntries(Object.entries(choices).map(([what, { text }]) => [what, text(fields)])),
  })

  const choiceWith = (name: Name) =>
    Object.values(choices).find((choice) => choice.fields.includes(name))

  function sentOf(fields: Fields, name: Name) {
    if (lines[name]) return serializeLines(linesIn(fields, name))
    const choice = choiceWith(name)
    // Numbers are typed as text.
    return choice ? String(choice.fields.map((one) => fields[one])) : JSON.stringify(fields[name])
  }

  const contestable: { fields: Name[]; text: (fields: Fields) => string | undefined }[] = [
    ...lineNames.map((name) => ({
      fields: [name],
      text: (fields: Fields) => sentOf(fields, name),
    })),
    // Only what differs for users, as servers may write the same date in another way.
    ...Object.values(choices),
  ]

  function changesOf(now: Fields, before: Fields): Partial<Fields> {
    const names = Object.keys(now) as Name[]
    const changed = names.filter((name) => sentOf(now, name) !== sentOf(before, name))
    return Object.fromEntries(changed.map((name) => [name, now[name]])) as Partial<Fields>
  }

  return {
    isChanged: (now: Fields, before: Fields) => Object.keys(changesOf(now, before)).length > 0,

    /** Returns the newly read record with the changes that this user has made since `original`. */
    renewed(typed: Fields, original: Fields, read: Partial<Fields>): Fields {
      const changes: Partial<Record<Name, unknown>> = changesOf(typed, original)
      for (const name of files)
        if (name in changes && name in read)
          changes[name] = withFilesOf(read[name], original[name], typed[name])
      for (const name of lineNames)
        if (name in changes && name in read) {
          const versions = [typed, original, copy(read)].map((fields) => rowsIn(fields, name))
          changes[name] = mergeLines(describe[name], versions)
        }
      return { ...typed, ...copy(read), ...changes }
    },

    /**
     * Returns what this user's changes are compared with: what they began with or, where the servers have saved
     * it, what they `sent` last without an answer.
     */
    baseOf(original: Fields, sent: Fields, read: Partial<Fields>) {
      const stored = { ...sent, ...read }
      function baseIn(name: Name) {
        // Nobody knows whether it was saved.
        if (!(name in read)) return original[name]
        const versions = [original, sent, stored]
        if (lines[name])
          return savedLines(
            describe[name],
            versions.map((fields) => rowsIn(fields, name)),
          )
        const contentOf = choiceWith(name)?.text ?? ((fields: Fields) => sentOf(fields, name))
        return (contentOf(stored) === contentOf(sent) ? sent : original)[name]
      }
      const names = Object.keys(original) as Name[]
      return Object.fromEntries(names.map((name) => [name, baseIn(name)])) as Fields
    },

    /** Whether a colleague changed the same lines or choices as this user. */
    areContested(typed: Fields, original: Fields, read: Partial<Fields>) {
      const versions = [typed, original, { ...original, ...read }]
      const changes = changesOf(typed, original)
      return contestable.some(({ fields, text }) => {
        const [own, before, stored] = versions.map(text)
        // A changed choice is sent even if its text reads as before.
        const isChanged = own !== before || fields.some((name) => name in changes)
        return isChanged && ![own, before].includes(stored)
      })
    },

    conflict: (before: Fields, stored: Fields, typed: Fields): Conflict => ({
      before: textOf(before),
      stored: textOf(stored),
      typed: textOf(typed),
    }),
  }
}
