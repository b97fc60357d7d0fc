import type { Tone, Toned } from './Facts.vue'

/** The states of one kind of records: for each number of the servers its name, and its colour if it has one. */
export function statesOf(table: Record<number, [name: string, tone?: Tone]>) {
  return {
    /** As a card shows it; undefined for a state that only other screens know. */
    of(code?: number): Toned | undefined {
      const [text, tone] = table[code ?? Number.NaN] ?? []
      return text === undefined ? undefined : { text, tone }
    },
    /** The states as the filter of a list offers them. */
    choices: Object.entries(table).map(([value, [name]]) => ({ name, value: Number(value) })),
  }
}
