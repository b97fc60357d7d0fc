import { $c } from './exact'

/** The lines of a record as people read them, by what they are about. */
export type WrittenLines = Record<string, string>

/** Those about the same goods share a text. */
export function written(lines: [about: string, text: string][]): WrittenLines {
  const all: WrittenLines = {}
  for (const [about, text] of lines) all[about] = about in all ? `${all[about]}，${text}` : text
  return all
}

export const isSame = (some: WrittenLines, others: WrittenLines) =>
  Object.keys(some).length === Object.keys(others).length &&
  Object.entries(some).every(([about, text]) => others[about] === text)

/** What was added to an amount or a count since it was booked. */
export const addedTo = (before: number | undefined, now: number | undefined) =>
  Math.max($c(now).subtract(before).value, 0)

interface Countable {
  count?: number
}

/**
 * What is still to be booked, once an earlier state of the lines has been: new ones, and what was added to
 * a count. From which batches that comes has to be said anew.
 */
export const addedLines = <Line extends Countable>(
  lines: Line[],
  booked: Line[],
  keyOf: (line: Line) => unknown,
  more: (line: Line) => Line = (line) => line,
): Line[] =>
  lines.flatMap((line) => {
    const before = booked.find((other) => keyOf(other) === keyOf(line))
    if (!before) return line
    const count = addedTo(before.count, line.count)
    return count ? more({ ...line, count, allotment: undefined }) : []
  })
