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
 * Merges the `[stored, original, typed]` versions of lines: returns the stored ones with this user's changes. Lines
 * about the same goods are merged as one.
 */
export function mergeLines<Line>(describe: (line: Line) => RecordLine, versions: Line[][]) {
  // Only once each, as a bill may have hundreds of lines.
  const described = versions.map((lines) => lines.map((line) => ({ line, ...describe(line) })))
  return [...new Set(described.flat().map(({ about }) => about))].flatMap((goods) => {
    const [stored, original, typed] = described.map((lines) =>
      lines.filter(({ about }) => about === goods),
    )
    const merged = serializeLines(typed) === serializeLines(original) ? stored : typed
    return merged.map(({ line }) => line)
  })
}
