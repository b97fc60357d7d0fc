/** A line of a record, such as goods on a bill. `sent` is compared, the texts are shown. */
export interface RecordLine {
  about: string
  /** Exactly what this user can change in the line. Undefined if the line isn't sent. */
  sent: unknown
  /** The same in readable form, where colleagues may change the line too. */
  text?: string
}

/** Describes the lines of a record, by the fields that hold them. */
export type LinesOf<Fields> = {
  [Name in keyof Fields]?: NonNullable<Fields[Name]> extends (infer Line)[]
    ? (line: Line) => RecordLine
    : never
}

/** Texts of lines, keyed by what the lines are about. */
export type ReadableLines = Record<string, string | undefined>

/** Returns the readable texts of lines. Lines about the same goods share a text. */
export function readableLines(lines: RecordLine[]): ReadableLines {
  const all: ReadableLines = {}
  for (const { about, text = '' } of lines)
    all[about] = about in all ? `${all[about]}，${text}` : text
  return all
}

/** Serializes what would be sent of the lines, regardless of their order. */
export const serializeLines = (lines: RecordLine[]) =>
  lines
    .filter(({ sent }) => sent !== undefined)
    .map(({ about, sent }) => JSON.stringify([about, sent]))
    .sort()
    .join()

/**
 * Combines versions of lines: for each kind of goods, `choose` gets the texts of their lines in all versions, and
 * returns the position of the version to take them from. They keep the order of the first version.
 */
function combineLines<Line>(
  describe: (line: Line) => RecordLine,
  versions: Line[][],
  choose: (texts: string[]) => number,
) {
  // Only once each, as a bill may have hundreds of lines.
  const described = versions.map((lines) => lines.map((line) => ({ line, ...describe(line) })))
  return [...new Set(described.flat().map(({ about }) => about))].flatMap((goods) => {
    const own = described.map((lines) => lines.filter(({ about }) => about === goods))
    return own[choose(own.map(serializeLines))].map(({ line }) => line)
  })
}

/** Merges the `[typed, original, stored]` versions of lines: returns the stored ones with this user's changes. */
export const mergeLines = <Line>(describe: (line: Line) => RecordLine, versions: Line[][]) =>
  combineLines(describe, versions, ([typed, original]) => (typed === original ? 2 : 0))

/** Returns the `[original, sent, stored]` lines as they were `sent` where the servers have them so. */
export const savedLines = <Line>(describe: (line: Line) => RecordLine, versions: Line[][]) =>
  combineLines(describe, versions, ([, sent, stored]) => (stored === sent ? 1 : 0))
