import type {
  ProduceFormula,
  ProduceFormulaStep,
  ProduceMaterial,
  ProduceWorkmanship,
} from '../../src/records/workmanship'
import { $c } from '../../src/utils/amounts/exact'
import { type World, worldState } from '../world'
import { materials } from './materials'
import { factoryOrg } from './organisations'
import { staff } from './staff'

const MODEL_WEIGHT = 50
/** Number of feedings that the bill of materials covers. */
const FEEDINGS = 5

/** The recipes, each with its production line. */
const recipes: [name: string, desc: string, pipeline: string][] = [
  ['桃酥烘焙工艺', '和面、成型、烘烤，表面金黄即可出炉', '桃酥一线'],
  ['枣糕蒸制工艺', '枣泥打发后上屉蒸制', '蒸制线'],
  ['绿豆饼压制工艺', '', '桃酥二线'],
  ['吐司烘焙工艺', '中种法发酵，切片前充分冷却', '面包线'],
  ['酸奶发酵工艺', '42℃发酵6小时，冷却至6℃以下入库', '灌装一线'],
  ['豆浆熬煮工艺', '煮沸后保持8分钟', '灌装二线'],
  ['果汁调配工艺', '', '灌装二线'],
  ['牛肉卤制工艺', '老汤每日过滤', '卤制线'],
  ['燕麦分装工艺', '', '谷物分装线'],
  ['卤蛋卤制工艺', '去壳后卤制，真空包装后高温杀菌', '卤制线'],
  ['杂粮分装工艺', '', '谷物分装线'],
  ['谷物脆片烘烤工艺', '130℃低温慢烤，含水量低于5%', '谷物烘烤线'],
]

/** Returns the name of the production line for a recipe; empty if unknown. */
export const pipelineFor = (recipe: string) => recipes.find(([name]) => name === recipe)?.[2] ?? ''

export const workmanships = worldState('workmanships', (world) => {
  const { StaffName, StaffID } = staff(world)[0]
  return recipes.map(
    ([Name, Desc], index): ProduceWorkmanship => ({
      WorkmanshipID: String(301 + index),
      Name,
      Desc,
      Responsibler: StaffName,
      ResponsibleID: String(StaffID),
      ModelWeight: MODEL_WEIGHT,
      Creater: StaffName,
      StoreID: factoryOrg,
    }),
  )
})

/** Returns the steps of a workmanship, sorted by number. */
export const stepsOf = (world: World, WorkmanshipID: string) =>
  formulaSteps(world)
    .filter((step) => step.WorkmanshipID === WorkmanshipID)
    .sort((one, other) => Number(one.StepIndex) - Number(other.StepIndex))

const WATER = '一级饮用水'
const water = {
  ItemID: 'Custom_Water',
  ItemName: WATER,
  ItemType: '水',
  ItemBrand: '水厂',
  Unit: '升',
  Weight: 1,
  WeightUnit: 'L',
}

/** Either a material to add, or a control point to watch. */
type Entry = [name: string, count: number, action: string] | [watch: string, remark: string]

const steps: [recipe: number, name: string, ...entries: Entry[]][] = [
  [0, '配料', ['低筋小麦粉', 0.2, '加料'], ['白砂糖', 0.04, '加料'], ['核桃仁', 0.1, '粉碎']],
  [0, '和面', [WATER, 2, '加水'], ['无盐黄油', 0.2, '搅拌'], ['面团温度', '保持在24℃至26℃之间']],
  [0, '烘烤', ['炉温', '上火180℃，下火160℃，烘烤22分钟']],
  [
    1,
    '打发',
    ['去核红枣', 0.4, '打浆'],
    ['鲜鸡蛋', 0.2, '打发'],
    ['全麦粉', 0.12, '搅拌'],
    ['白砂糖', 0.02, '加料'],
  ],
  [2, '压制', ['去皮绿豆', 0.12, '蒸煮'], ['白砂糖', 0.04, '搅拌'], ['低筋小麦粉', 0.2, '压制']],
  [3, '和面', ['全麦粉', 0.24, '搅拌'], [WATER, 4, '加水'], ['无盐黄油', 0.1, '搅拌']],
  [4, '发酵', ['全脂灭菌乳', 0.2, '发酵'], ['白砂糖', 0.015, '加料']],
  [5, '磨浆', ['黑豆', 0.04, '磨浆'], [WATER, 9, '加水']],
  [6, '调配', ['山楂', 0.1, '榨汁'], [WATER, 7, '加水'], ['白砂糖', 0.02, '加料']],
  // The meat loses a third of its weight.
  [7, '卤制', ['牛腱子肉', 1.5, '卤制'], ['白砂糖', 0.005, '加料']],
  [8, '分装', ['燕麦粒', 0.4, '分装']],
  [9, '卤制', ['鲜鸡蛋', 0.75, '卤制'], ['白砂糖', 0.005, '加料']],
  [10, '分装', ['八宝杂粮', 0.4, '分装']],
  [11, '烘烤', ['燕麦粒', 0.36, '混合'], ['核桃仁', 0.15, '粉碎'], ['去核红枣', 0.05, '混合']],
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
      const material =
        name === WATER ? water : materials(world).find(({ ItemName }) => ItemName === name)
      const own = {
        FormulaID: String(3201 + step * 10 + index),
        WorkmanshipID: String(301 + recipe),
        StepID: stepID(step),
      }
      if (!material)
        return {
          ...own,
          ItemSource: 'Control',
          ItemID: `Action_${own.FormulaID}`,
          Action: name,
          ItemName: '',
          ItemType: '',
          ItemBrand: '',
          Unit: '',
          Weight: 0,
          WeightUnit: '',
          FormulaCount: 0,
          Remark: String(count),
        }
      const { ItemID, ItemName, ItemType, ItemBrand, Unit, Weight, WeightUnit } = material
      return {
        ...own,
        ItemSource: name === WATER ? 'CustomItem' : 'StorageItem',
        ItemID,
        ItemName,
        ItemType,
        ItemBrand,
        Unit,
        Weight,
        WeightUnit,
        FormulaCount: Number(count),
        Action: action ?? '',
        Remark: '',
      }
    }),
  ),
)

/** Returns the bill of materials for the amounts in the steps, multiplied by `times`. */
export const billOfMaterials = (items: ProduceFormula[], times: number) =>
  items
    .filter(({ ItemSource }) => ItemSource !== 'Control')
    .map(
      ({ FormulaID, StepID, ItemSource, FormulaCount, Action, ...item }): ProduceMaterial => ({
        ...item,
        MaterialID: `B${FormulaID}`,
        UseCount: $c(FormulaCount).multiply(times).value,
      }),
    )

export const produceMaterials = worldState('produceMaterials', (world) =>
  billOfMaterials(formulas(world), FEEDINGS),
)
