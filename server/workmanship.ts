import { formulas, produceMaterials, stepsOf, workmanships } from './company/workmanships'
import type { Handlers } from './handlers'
import { page } from './paging'

export const workmanship: Handlers = {
  '/api/produce/QueryProduceWorkmanships': (query, { world }) =>
    page(workmanships(world), query, ['Name', 'Desc']),
  '/api/produce/QueryProduceFormulaGroupByWorkmanshipID': ({ WorkmanshipID }, { world }) =>
    Object.fromEntries(
      stepsOf(world, WorkmanshipID).map((step) => [
        JSON.stringify(step),
        formulas(world).filter(({ StepID }) => StepID === step.StepID),
      ]),
    ),
  '/api/produce/ProduceMaterialsByWorkmanshipID': ({ WorkmanshipID }, { world }) =>
    produceMaterials(world).filter((line) => line.WorkmanshipID === WorkmanshipID),
}
