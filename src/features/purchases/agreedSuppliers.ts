import type { Supplier } from '@/records/supply'
import { fromJson } from '@/utils/QLib/text'

/** A supplier with whom a price is agreed, as stored with the material. */
export interface AgreedSupplier {
  SupplierName: string
  ID: Supplier['ID'] | string
}

export const agreedSuppliers = (text?: string) => fromJson<AgreedSupplier[]>(text, [])

export const supplierNames = (suppliers: AgreedSupplier[]) =>
  suppliers.map(({ SupplierName }) => SupplierName).join(',')
