import type { InjectionKey } from 'vue'
import type { Fact, Toned } from './Facts.vue'

/**
 * In a list a record is read at a glance: whom it is about and the figure that matters stand out, the
 * rest flows in small type. By itself each fact has its line.
 */
export const inList: InjectionKey<boolean> = Symbol('inList')

export const party = (text: string): Toned => ({ text, isParty: true })

/** What lists show of a record, as a `RecordCard` takes it. */
export interface Card {
  title: string
  state?: Toned | string
  facts: Record<string, Fact>
}

/** Puts a number before the title of a card, counted from 1, where its place among others matters. */
export const numbered = (card: Card, index: number): Card => ({
  ...card,
  title: `${index + 1}. ${card.title}`,
})

/** A change in the colour of its sign. */
export const signed = (change: number, text: number | string = change): Toned => ({
  text: change > 0 ? `+${text}` : text,
  tone: change > 0 ? 'good' : change < 0 ? 'bad' : undefined,
})
