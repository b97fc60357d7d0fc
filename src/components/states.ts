import type { Tone, Toned } from './Facts.vue'

/** How records of a kind stand: by the servers' number the name, with its colour where it has one. */
export function statesOf(table: Record<number, [name: string, tone?: Tone]>) {
  return {
    /** As a card shows it; undefined for a state that only other screens know. */
    of(code?: number): Toned | undefined {
      const [text, tone] = table[code ?? Number.NaN] ?? []
      return text === undefined ? undefined : { text, tone }
    },
    /** For the filter of a list. */
    choices: Object.entries(table).map(([value, [name]]) => ({ name, value: Number(value) })),
  }
}
