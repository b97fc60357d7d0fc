import type { ProduceWorkmanship } from '../../src/records/workmanship'
import {
  billOfMaterials,
  formulaSteps,
  formulas,
  produceMaterials,
  stepsOf,
  workmanships,
} from '../company/workmanships'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { page } from '../paging'
import { newNumber, ownOrganisation, recordHandlers, removeWhere } from '../storedRecords'
import type { World } from '../world'

const newID = (context: MemberContext) => String(newNumber(context))

const recipe = recordHandlers(workmanships, 'WorkmanshipID', {
  WorkmanshipID: newID,
  Creater: ({ member }) => member.StaffName,
  StoreID: ownOrganisation,
})
const step = recordHandlers(formulaSteps, 'StepID', { StepID: newID })
const formula = recordHandlers(formulas, 'FormulaID', { FormulaID: newID })
const material = recordHandlers(produceMaterials, 'MaterialID', { MaterialID: newID })

type Id = Pick<ProduceWorkmanship, 'WorkmanshipID'>

function readRecipe<Sent extends Partial<ProduceWorkmanship>>(sent: Sent) {
  if (!sent.Name) throw new Refusal(-1, '工艺名称不能为空')
  if (!(Number(sent.ModelWeight) > 0)) throw new Refusal(-1, '基准重量必须大于0')
  return sent
}

function create(sent: Partial<ProduceWorkmanship>, context: MemberContext) {
  const { StaffName, StaffID } = context.member
  const responsible = sent.Responsibler
    ? {}
    : { Responsibler: StaffName, ResponsibleID: String(StaffID) }
  return recipe.create({ ...readRecipe(sent), ...responsible }, context)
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
  '/api/produce/CreateProduceWorkmanship': (sent, context) => create(sent, context).WorkmanshipID,
  '/api/produce/ModifyProduceWorkmanship': (sent, context) =>
    recipe.modify(readRecipe(sent), context),
  '/api/produce/CopyWorkmanship': ({ WorkmanshipID, Name }, context) => {
    const { world } = context
    const source = recipe.read({ WorkmanshipID }, context)
    const { items, bill } = partsOf(world, source)
    const steps = stepsOf(world, WorkmanshipID)
    const own = { WorkmanshipID: create({ ...source, Name }, context).WorkmanshipID }
    for (const one of steps) {
      const { StepID } = step.create({ ...one, ...own }, context)
      for (const item of items.filter((other) => other.StepID === one.StepID))
        formula.create({ ...item, ...own, StepID }, context)
    }
    for (const line of bill) material.create({ ...line, ...own }, context)
    return null
  },
  '/api/produce/DelProduceWorkmanship': (id, context) => {
    const { isOwn } = partsOf(context.world, id)
    recipe.remove(id, context)
    removeWhere(formulaSteps(context.world), isOwn)
    removeWhere(formulas(context.world), isOwn)
    removeWhere(produceMaterials(context.world), isOwn)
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
  '/api/Produce/DelProduceFormulaStep': ({ StepID }, context) => {
    step.remove({ StepID }, context)
    removeWhere(formulas(context.world), (item) => item.StepID === StepID)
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
    removeWhere(produceMaterials(world), isOwn)
    produceMaterials(world).push(...billOfMaterials(items, 1))
    return null
  },
}
