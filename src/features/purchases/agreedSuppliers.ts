import type { Supplier } from '@/records/supply'
import { fromJson } from '@/utils/QLib/text'

/** A supplier as materials name those with whom their price is agreed. */
export interface AgreedSupplier {
  SupplierName: string
  ID: Supplier['ID'] | string
}

export const agreedSuppliers = (text?: string) => fromJson<AgreedSupplier[]>(text, [])

export const supplierNames = (suppliers: AgreedSupplier[]) =>
  suppliers.map(({ SupplierName }) => SupplierName).join(',')
