import { askCount, type CountQuestion } from '@/screen'
import { fieldText, inUnits, type Measure } from './quantity'

interface QuantityQuestion extends Omit<CountQuestion, 'unit' | 'whole' | 'refuse'> {
  measure: Measure
  /** Smallest units that there are: a typed count that reads like all of them means exactly all. */
  there?: number
  /** Stands in the field at first. */
  start?: number
  refuse?: (units: number) => string | false | undefined
}

/** Asks for a quantity in packages, and gives it in smallest units. Undefined when the user gives it up. */
export async function askQuantity({
  measure,
  there,
  start,
  refuse,
  ...question
}: QuantityQuestion) {
  const unitsOf = (typed: number) => inUnits(typed, measure, there)
  const typed = await askCount({
    ...question,
    unit: measure.unit,
    start: start === undefined ? undefined : Number(fieldText(start, measure)),
    refuse: (count) => refuse?.(unitsOf(count)),
  })
  return typed === undefined ? undefined : unitsOf(typed)
}
