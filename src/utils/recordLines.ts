/** A line of a record. Its texts are for people; what is compared is what is sent. */
export interface RecordLine {
  about: string
  /** All that this user can change of it, exactly. Undefined for a line that isn't sent. */
  sent: unknown
  /** The same as people read it, where others may change it, too. */
  text?: string
}

/** How the lines are told that a field holds. */
export type LinesOf<Fields> = {
  [Name in keyof Fields]?: NonNullable<Fields[Name]> extends (infer Line)[]
    ? (line: Line) => RecordLine
    : never
}

/** The lines of a record as people read them, by what they are about. */
export type WrittenLines = Record<string, string>

/** Those about the same goods share a text. */
export function written(lines: RecordLine[]): WrittenLines {
  const all: WrittenLines = {}
  for (const { about, text = '' } of lines)
    all[about] = about in all ? `${all[about]}，${text}` : text
  return all
}

/** Whatever their order. */
export const exactly = (lines: RecordLine[]) =>
  lines
    .filter(({ sent }) => sent !== undefined)
    .map(({ about, sent }) => JSON.stringify([about, sent]))
    .sort()
    .join()
