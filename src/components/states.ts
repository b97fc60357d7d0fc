import type { Tone, Toned } from './Facts.vue'

/** States of one kind of record: for each number used by the servers, its name and optionally a colour. */
export function statesOf(table: Record<number, [name: string, tone?: Tone]>) {
  return {
    /** Returns a state as shown on a card; undefined for those that only other screens know. */
    of(code?: number): Toned | undefined {
      const [text, tone] = table[code ?? Number.NaN] ?? []
      return text === undefined ? undefined : { text, tone }
    },
    /** The states as options of a list filter. */
    choices: Object.entries(table).map(([value, [name]]) => ({ name, value: Number(value) })),
  }
}
