import { askCount, type CountQuestion } from '@/screen'
import { fieldText, inUnits, type Measure } from './quantity'

interface QuantityQuestion extends Omit<CountQuestion, 'unit' | 'whole' | 'refuse' | 'save'> {
  measure: Measure
  /** The available quantity in smallest units. Typing it as displayed means exactly this quantity. */
  available?: number
  /** Initial value in smallest units. */
  start?: number
  refuse?: (units: number) => string | false | undefined
  save?: (units: number) => Promise<unknown>
}

/** Asks for a quantity in packages and returns it in smallest units; undefined if the user cancels. */
export async function askQuantity({
  measure,
  available,
  start,
  refuse,
  save,
  ...question
}: QuantityQuestion) {
  const unitsOf = (typed: number) => inUnits(typed, measure, available)
  const typed = await askCount({
    ...question,
    unit: measure.unit,
    start: start === undefined ? undefined : Number(fieldText(start, measure)),
    refuse: (count) => refuse?.(unitsOf(count)),
    save: async (count) => save?.(unitsOf(count)),
  })
  return typed === undefined ? undefined : unitsOf(typed)
}
