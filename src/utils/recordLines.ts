/** A line of a record. Its texts are for people; what is compared is what is sent. */
export interface RecordLine {
  about: string
  /** All that this user can change of it, exactly. Undefined for a line that isn't sent. */
  sent: unknown
  /** The same for people to read, where colleagues may change the line, too. */
  text?: string
}

/** For each field that holds lines, what to compare and to tell of one. */
export type LinesOf<Fields> = {
  [Name in keyof Fields]?: NonNullable<Fields[Name]> extends (infer Line)[]
    ? (line: Line) => RecordLine
    : never
}

/** The texts of lines, by what these are about. */
export type WrittenLines = Record<string, string>

/** The lines of a record for people to read. Lines about the same goods share a text. */
export function written(lines: RecordLine[]): WrittenLines {
  const all: WrittenLines = {}
  for (const { about, text = '' } of lines)
    all[about] = about in all ? `${all[about]}，${text}` : text
  return all
}

/** All that would be sent of some lines, as a text that is the same whatever their order. */
export const exactly = (lines: RecordLine[]) =>
  lines
    .filter(({ sent }) => sent !== undefined)
    .map(({ about, sent }) => JSON.stringify([about, sent]))
    .sort()
    .join()
