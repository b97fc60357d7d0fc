import type { Operation, PagedOperation } from './operations'

/** How a product is made: steps with what goes in, and the materials that an output takes. */
export interface ProduceWorkmanship {
  WorkmanshipID: string
  Name: string
  Desc: string
  Responsibler: string
  ResponsibleID: string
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

export interface WorkmanshipOperations {
  '/api/produce/QueryProduceWorkmanships': PagedOperation<ProduceWorkmanship>
  /** By the JSON text of each step, in the order of the steps. */
  '/api/produce/QueryProduceFormulaGroupByWorkmanshipID': Operation<
    { WorkmanshipID: string },
    Record<string, ProduceFormula[]>
  >
  '/api/produce/ProduceMaterialsByWorkmanshipID': Operation<
    { WorkmanshipID: string },
    ProduceMaterial[]
  >
}
