import type {
  ProduceFormula,
  ProduceFormulaStep,
  ProduceMaterial,
  ProduceWorkmanship,
} from '../../src/records/workmanship'
import { worldState } from '../world'
import { materials } from './materials'
import { factoryOrg } from './organisations'
import { staff } from './staff'

const recipes = [
  ['桃酥烘焙工艺', '和面、成型、烘烤，表面金黄即可出炉'],
  ['枣糕蒸制工艺', '枣泥打发后上屉蒸制'],
  ['绿豆饼压制工艺', ''],
]

export const workmanships = worldState('workmanships', (world) => {
  const { StaffName, StaffID } = staff(world)[0]
  return recipes.map(
    ([Name, Desc], index): ProduceWorkmanship => ({
      WorkmanshipID: String(301 + index),
      Name,
      Desc,
      Responsibler: StaffName,
      ResponsibleID: String(StaffID),
      ModelWeight: 100,
      Creater: StaffName,
      StoreID: factoryOrg,
    }),
  )
})

/** A material is named; a control point tells what is to be watched. */
type Entry = [name: string, count: number, action: string] | [watch: string, remark: string]

const steps: [recipe: number, name: string, ...entries: Entry[]][] = [
  [0, '配料', ['低筋小麦粉', 2, '加料'], ['白砂糖', 0.5, '加料'], ['核桃仁', 1.5, '粉碎']],
  [0, '和面', ['无盐黄油', 3, '搅拌'], ['面团温度', '保持在24℃至26℃之间']],
  [0, '烘烤', ['炉温', '上火180℃，下火160℃，烘烤22分钟']],
  [1, '打发', ['去核红枣', 4, '打浆'], ['鲜鸡蛋', 2, '打发']],
]

const stepID = (index: number) => String(3101 + index)

export const formulaSteps = worldState('formulaSteps', () =>
  steps.map(
    ([recipe, StepName], index): ProduceFormulaStep => ({
      StepID: stepID(index),
      WorkmanshipID: String(301 + recipe),
      StepName,
      StepIndex: String(steps.slice(0, index).filter(([other]) => other === recipe).length + 1),
    }),
  ),
)

export const formulas = worldState('formulas', (world) =>
  steps.flatMap(([recipe, , ...entries], step) =>
    entries.map((entry, index): ProduceFormula => {
      const [name, count, action] = entry
      const material = materials(world).find(({ ItemName }) => ItemName === name)
      const own = {
        FormulaID: String(3201 + step * 10 + index),
        WorkmanshipID: String(301 + recipe),
        StepID: stepID(step),
      }
      if (!material)
        return {
          ...own,
          ...{ ItemSource: 'Control', ItemID: `Action_${own.FormulaID}`, Action: name },
          ...{ ItemName: '', ItemType: '', ItemBrand: '', Unit: '', Weight: 0, WeightUnit: '' },
          FormulaCount: 0,
          Remark: String(count),
        }
      const { ItemID, ItemName, ItemType, ItemBrand, Unit, Weight, WeightUnit } = material
      return {
        ...own,
        ...{ ItemSource: 'StorageItem', ItemID, ItemName, ItemType, ItemBrand },
        ...{ Unit, Weight, WeightUnit },
        FormulaCount: Number(count),
        Action: action ?? '',
        Remark: '',
      }
    }),
  ),
)

export const produceMaterials = worldState('produceMaterials', (world) =>
  formulas(world)
    .filter(({ ItemSource }) => ItemSource === 'StorageItem')
    .map(
      ({ FormulaID, StepID, ItemSource, FormulaCount, Action, ...item }): ProduceMaterial => ({
        ...item,
        MaterialID: `B${FormulaID}`,
        UseCount: FormulaCount,
      }),
    ),
)
