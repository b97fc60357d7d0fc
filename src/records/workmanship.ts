import type { Change, Operation, PagedOperation, PlainPages, Whole } from './operations'

/** How a product is made: steps with what goes in, and the materials that an output takes. */
export interface ProduceWorkmanship {
  WorkmanshipID: string
  Name: string
  Desc: string
  Responsibler: string
  ResponsibleID: number | string
  /** Kilograms of output for which the bill of materials states its amounts. */
  ModelWeight: number
  Creater: string
  StoreID: number
}

export interface ProduceFormulaStep {
  StepID: string
  WorkmanshipID: string
  StepName: string
  /** As people have typed it. */
  StepIndex: string
}

/** Where an ingredient comes from. A control point is no ingredient but something to watch. */
export type ItemSource = 'StorageItem' | 'ProductItem' | 'CustomItem' | 'Control'

interface Ingredient {
  WorkmanshipID: string
  ItemID: string
  ItemName: string
  ItemType: string
  ItemBrand: string
  /** In which it is counted. */
  Unit: string
  /** Of one `Unit`, in `WeightUnit`. */
  Weight: number
  WeightUnit: string
  Remark: string
  /** What forms show beside it, as it was when it was stored: the specification, and the weight of the count. */
  Standard?: string
  UseCountWeight?: number
}

/** What goes into a step, or what is to be watched there. */
export interface ProduceFormula extends Ingredient {
  FormulaID: string
  StepID: string
  ItemSource: ItemSource
  FormulaCount: number
  /** Such as adding, mixing or frying. */
  Action: string
}

/** A line of the bill of materials. */
export interface ProduceMaterial extends Ingredient {
  MaterialID: string
  /** For `ModelWeight` of output. */
  UseCount: number
}

type WorkmanshipId = Pick<ProduceWorkmanship, 'WorkmanshipID'>

export interface WorkmanshipOperations {
  '/api/produce/QueryProduceWorkmanships': PagedOperation<ProduceWorkmanship>
  '/api/produce/QuerySingleProduceWorkmanshipByID': Operation<WorkmanshipId, ProduceWorkmanship>
  /** Answers with the new `WorkmanshipID`. */
  '/api/produce/CreateProduceWorkmanship': Operation<Partial<ProduceWorkmanship>, string>
  '/api/produce/ModifyProduceWorkmanship': Operation<
    Change<ProduceWorkmanship, 'WorkmanshipID'>,
    unknown
  >
  /** `Name` is that of the copy. */
  '/api/produce/CopyWorkmanship': Operation<WorkmanshipId & { Name: string }, unknown>
  /** Its steps and its bill of materials go with it. */
  '/api/produce/DelProduceWorkmanship': Operation<WorkmanshipId, unknown>

  /** By the JSON text of each step, in the order of the steps. */
  '/api/produce/QueryProduceFormulaGroupByWorkmanshipID': Operation<
    WorkmanshipId,
    Record<string, ProduceFormula[]>
  >
  '/api/produce/CreateProduceFormulaStep': Operation<Partial<ProduceFormulaStep>, unknown>
  '/api/produce/ModifyProduceFormulaStep': Operation<
    Partial<ProduceFormulaStep> & Pick<ProduceFormulaStep, 'StepID'>,
    unknown
  >
  /** What it holds goes with it. */
  '/api/Produce/DelProduceFormulaStep': Operation<WorkmanshipId & { StepID: string }, unknown>
  '/api/Produce/CreateProduceFormula': Operation<Partial<ProduceFormula>, unknown>
  '/api/Produce/ModifyProduceFormula': Operation<Change<ProduceFormula, 'FormulaID'>, unknown>
  '/api/Produce/DelProduceFormula': Operation<WorkmanshipId & { FormulaID: string }, unknown>
  /** What the steps take, without their control points. */
  '/api/produce/QueryWorkmanshipFormulaItems': PlainPages<ProduceFormula, WorkmanshipId>

  '/api/produce/ProduceMaterialsByWorkmanshipID': Operation<WorkmanshipId, ProduceMaterial[]>
  /** What a step takes, with how much of it. */
  '/api/Produce/CreateProduceMaterial': Operation<Whole<Partial<ProduceMaterial>>, unknown>
  '/api/Produce/ModifyProduceMaterial': Operation<Change<ProduceMaterial, 'MaterialID'>, unknown>
  '/api/produce/DelProduceMaterial': Operation<WorkmanshipId & { MaterialID: string }, unknown>
  /** Puts what the steps take in the place of all lines. */
  '/api/produce/SyncMaterialItemsFromFormula': Operation<WorkmanshipId, unknown>
}
