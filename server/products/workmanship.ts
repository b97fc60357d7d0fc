import type { ProduceWorkmanship } from '../../src/records/workmanship'
import {
  billOf,
  formulaSteps,
  formulas,
  produceMaterials,
  stepsOf,
  workmanships,
} from '../company/workmanships'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { drop, kept, newNumber, ownOrganisation } from '../kept'
import { page } from '../paging'
import type { World } from '../world'

const newID = (visit: Signed) => String(newNumber(visit))

const recipe = kept(workmanships, 'WorkmanshipID', {
  WorkmanshipID: newID,
  Creater: ({ member }) => member.StaffName,
  StoreID: ownOrganisation,
})
const step = kept(formulaSteps, 'StepID', { StepID: newID })
const formula = kept(formulas, 'FormulaID', { FormulaID: newID })
const material = kept(produceMaterials, 'MaterialID', { MaterialID: newID })

type Id = Pick<ProduceWorkmanship, 'WorkmanshipID'>

function readRecipe<Sent extends Partial<ProduceWorkmanship>>(sent: Sent) {
  if (!sent.Name) throw new Refusal(-1, '工艺名称不能为空')
  if (!(Number(sent.ModelWeight) > 0)) throw new Refusal(-1, '基准重量必须大于0')
  return sent
}

function create(sent: Partial<ProduceWorkmanship>, visit: Signed) {
  const { StaffName, StaffID } = visit.member
  const responsible = sent.Responsibler
    ? {}
    : { Responsibler: StaffName, ResponsibleID: String(StaffID) }
  return recipe.create({ ...readRecipe(sent), ...responsible }, visit)
}

const partsOf = (world: World, { WorkmanshipID }: Id) => {
  const isOwn = (row: Id) => row.WorkmanshipID === WorkmanshipID
  return {
    items: formulas(world).filter(isOwn),
    bill: produceMaterials(world).filter(isOwn),
    isOwn,
  }
}

export const workmanship: Handlers = {
  '/api/produce/QueryProduceWorkmanships': (query, { world }) =>
    page(recipe.list(world), query, ['Name', 'Desc']),
  '/api/produce/QuerySingleProduceWorkmanshipByID': recipe.read,
  '/api/produce/CreateProduceWorkmanship': (sent, visit) => create(sent, visit).WorkmanshipID,
  '/api/produce/ModifyProduceWorkmanship': (sent, visit) => recipe.modify(readRecipe(sent), visit),
  '/api/produce/CopyWorkmanship': ({ WorkmanshipID, Name }, visit) => {
    const { world } = visit
    const source = recipe.read({ WorkmanshipID }, visit)
    const { items, bill } = partsOf(world, source)
    const steps = stepsOf(world, WorkmanshipID)
    const own = { WorkmanshipID: create({ ...source, Name }, visit).WorkmanshipID }
    for (const one of steps) {
      const { StepID } = step.create({ ...one, ...own }, visit)
      for (const item of items.filter((other) => other.StepID === one.StepID))
        formula.create({ ...item, ...own, StepID }, visit)
    }
    for (const line of bill) material.create({ ...line, ...own }, visit)
    return null
  },
  '/api/produce/DelProduceWorkmanship': (id, visit) => {
    const { isOwn } = partsOf(visit.world, id)
    recipe.remove(id, visit)
    drop(formulaSteps(visit.world), isOwn)
    drop(formulas(visit.world), isOwn)
    drop(produceMaterials(visit.world), isOwn)
    return null
  },

  '/api/produce/QueryProduceFormulaGroupByWorkmanshipID': ({ WorkmanshipID }, { world }) =>
    Object.fromEntries(
      stepsOf(world, WorkmanshipID).map((one) => [
        JSON.stringify(one),
        formulas(world).filter(({ StepID }) => StepID === one.StepID),
      ]),
    ),
  '/api/produce/CreateProduceFormulaStep': step.create,
  '/api/produce/ModifyProduceFormulaStep': step.modify,
  '/api/Produce/DelProduceFormulaStep': ({ StepID }, visit) => {
    step.remove({ StepID }, visit)
    drop(formulas(visit.world), (item) => item.StepID === StepID)
    return null
  },
  '/api/Produce/CreateProduceFormula': formula.create,
  '/api/Produce/ModifyProduceFormula': formula.modify,
  '/api/Produce/DelProduceFormula': formula.remove,
  '/api/produce/QueryWorkmanshipFormulaItems': (query, { world }) => {
    const { items } = partsOf(world, query)
    const taken = items.filter(({ ItemSource }) => ItemSource !== 'Control')
    return page(taken, query, ['ItemName'])
  },

  '/api/produce/ProduceMaterialsByWorkmanshipID': (id, { world }) => partsOf(world, id).bill,
  '/api/Produce/CreateProduceMaterial': material.create,
  '/api/Produce/ModifyProduceMaterial': material.modify,
  '/api/produce/DelProduceMaterial': material.remove,
  '/api/produce/SyncMaterialItemsFromFormula': (id, { world }) => {
    const { items, isOwn } = partsOf(world, id)
    drop(produceMaterials(world), isOwn)
    produceMaterials(world).push(...billOf(items, 1))
    return null
  },
}
