import { withFilesOf } from '../files/uploads'
import { copy } from './copy'
import {
  type LinesOf,
  type ReadableLines,
  type RecordLine,
  readableLines,
  serializeLines,
} from './recordLines'

/** Fields that depend on each other, such as a product and its package, by what users call them. */
export type Choices<Fields> = Record<
  string,
  { fields: (keyof Fields)[]; text: (fields: Fields) => string }
>

/** The lines and choices of a record as a colleague has `stored` them, and as this user has `typed` them. */
export interface Conflict {
  stored: ReadableLines
  typed: ReadableLines
}

/** Compares versions of a record by what would be sent of them. */
export function recordChanges<Fields extends object>(
  lines: LinesOf<Fields> = {} as LinesOf<Fields>,
  files: (keyof Fields)[] = [],
  choices: Choices<Fields> = {},
) {
  type Name = keyof Fields
  const lineNames = Object.keys(lines) as Name[]
  const linesIn = (fields: Fields, name: Name) =>
    ((fields[name] ?? []) as unknown[]).map(lines[name] as (line: unknown) => RecordLine)
  const textOf = (fields: Fields): ReadableLines => ({
    ...readableLines(lineNames.flatMap((name) => linesIn(fields, name))),
    ...Object.fromEntries(Object.entries(choices).map(([what, { text }]) => [what, text(fields)])),
  })

  const groups = Object.values(choices).map((choice) => choice.fields)
  const contestable = [...lineNames, ...groups.map(([first]) => first)]

  function sentOf(fields: Fields, name: Name) {
    if (lines[name]) return serializeLines(linesIn(fields, name))
    const group = groups.find((names) => names.includes(name))
    // Numbers are typed as text.
    return group ? String(group.map((one) => fields[one])) : JSON.stringify(fields[name])
  }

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
      return { ...typed, ...copy(read), ...changes }
    },

    /** Whether a colleague changed the same lines or choices as this user. `sent` is this user's own last version. */
    areContested(typed: Fields, original: Fields, read: Partial<Fields>, sent = original) {
      const stored = { ...original, ...read }
      return contestable.some((name) => {
        const [own, before, last] = [typed, original, sent].map((fields) => sentOf(fields, name))
        return own !== before && ![own, before, last].includes(sentOf(stored, name))
      })
    },

    conflict: (stored: Fields, typed: Fields): Conflict => ({
      stored: textOf(stored),
      typed: textOf(typed),
    }),
  }
}
