import type { InjectionKey } from 'vue'
import type { Fact, Toned } from './Facts.vue'

/**
 * Set in lists, whose records are read at a glance: the party and the main figure stand out, and the rest is
 * small running text. Elsewhere, each fact has its own line.
 */
export const inList: InjectionKey<boolean> = Symbol('inList')

export const party = (text: string): Toned => ({ text, isParty: true })

/** What lists show of a record, as props of a `RecordCard`. */
export interface Card {
  title: string
  state?: Toned | string
  facts: Record<string, Fact>
}

/** Numbers the title of a card, starting from 1, for lists where the position matters. */
export const numbered = (card: Card, index: number): Card => ({
  ...card,
  title: `${index + 1}. ${card.title}`,
})

export const colouredBySign = (change: number, text: number | string = change): Toned => ({
  text: change > 0 ? `+${text}` : text,
  tone: change > 0 ? 'good' : change < 0 ? 'bad' : undefined,
})
