import type { Change, Operation, PagedOperation, PlainPages, Whole } from './operations'

/** How a product is made: the steps with their ingredients, and the bill of materials. */
export interface ProduceWorkmanship {
  WorkmanshipID: string
  Name: string
  Desc: string
  Responsibler: string
  ResponsibleID: number | string
  /** Kilograms of output that the amounts in the bill of materials refer to. */
  ModelWeight: number
  Creater: string
  StoreID: number
}

export interface ProduceFormulaStep {
  StepID: string
  WorkmanshipID: string
  StepName: string
  /** As typed by the user. */
  StepIndex: string
}

/** Where an ingredient comes from. A `Control` is a control point rather than an ingredient. */
export type ItemSource = 'StorageItem' | 'ProductItem' | 'CustomItem' | 'Control'

interface Ingredient {
  WorkmanshipID: string
  ItemID: string
  ItemName: string
  ItemType: string
  ItemBrand: string
  /** The unit it is counted in. */
  Unit: string
  /** Weight of one `Unit`, in `WeightUnit`. */
  Weight: number
  WeightUnit: string
  Remark: string
  /** Shown beside the item in forms, as of when it was stored: package size, and weight of the quantity. */
  Standard?: string
  UseCountWeight?: number
}

/** An ingredient of a step, or a control point there. */
export interface ProduceFormula extends Ingredient {
  FormulaID: string
  StepID: string
  ItemSource: ItemSource
  FormulaCount: number
  /** For example adding, mixing or frying. */
  Action: string
}

/** A line of the bill of materials. */
export interface ProduceMaterial extends Ingredient {
  MaterialID: string
  /** Amount needed for `ModelWeight` of output. */
  UseCount: number
}

type WorkmanshipId = Pick<ProduceWorkmanship, 'WorkmanshipID'>

export interface WorkmanshipOperations {
  '/api/produce/QueryProduceWorkmanships': PagedOperation<ProduceWorkmanship>
  '/api/produce/QuerySingleProduceWorkmanshipByID': Operation<WorkmanshipId, ProduceWorkmanship>
  /** Returns the new `WorkmanshipID`. */
  '/api/produce/CreateProduceWorkmanship': Operation<Partial<ProduceWorkmanship>, string>
  '/api/produce/ModifyProduceWorkmanship': Operation<
    Change<ProduceWorkmanship, 'WorkmanshipID'>,
    unknown
  >
  /** `Name` is the name of the copy. */
  '/api/produce/CopyWorkmanship': Operation<WorkmanshipId & { Name: string }, unknown>
  /** Also deletes the steps and the bill of materials. */
  '/api/produce/DelProduceWorkmanship': Operation<WorkmanshipId, unknown>

  /** Returns the items keyed by the JSON text of their step, in the order of the steps. */
  '/api/produce/QueryProduceFormulaGroupByWorkmanshipID': Operation<
    WorkmanshipId,
    Record<string, ProduceFormula[]>
  >
  '/api/produce/CreateProduceFormulaStep': Operation<Partial<ProduceFormulaStep>, unknown>
  '/api/produce/ModifyProduceFormulaStep': Operation<
    Partial<ProduceFormulaStep> & Pick<ProduceFormulaStep, 'StepID'>,
    unknown
  >
  /** Also deletes the items of the step. */
  '/api/Produce/DelProduceFormulaStep': Operation<WorkmanshipId & { StepID: string }, unknown>
  '/api/Produce/CreateProduceFormula': Operation<Partial<ProduceFormula>, unknown>
  '/api/Produce/ModifyProduceFormula': Operation<Change<ProduceFormula, 'FormulaID'>, unknown>
  '/api/Produce/DelProduceFormula': Operation<WorkmanshipId & { FormulaID: string }, unknown>
  /** Returns the ingredients of all steps, without control points. */
  '/api/produce/QueryWorkmanshipFormulaItems': PlainPages<ProduceFormula, WorkmanshipId>

  '/api/produce/ProduceMaterialsByWorkmanshipID': Operation<WorkmanshipId, ProduceMaterial[]>
  /** Adds a line: an ingredient of a step, with its quantity. */
  '/api/Produce/CreateProduceMaterial': Operation<Whole<Partial<ProduceMaterial>>, unknown>
  '/api/Produce/ModifyProduceMaterial': Operation<Change<ProduceMaterial, 'MaterialID'>, unknown>
  '/api/produce/DelProduceMaterial': Operation<WorkmanshipId & { MaterialID: string }, unknown>
  /** Replaces all lines with the ingredients of the steps. */
  '/api/produce/SyncMaterialItemsFromFormula': Operation<WorkmanshipId, unknown>
}
