import type { Handlers } from '../handlers'
import { allowedProducts } from './allowedProducts'
import { customerRecords } from './records'
import { customerRelationships } from './relationships'
import { customerStorages } from './storages'

export const customerOperations: Handlers = {
  ...allowedProducts,
  ...customerRecords,
  ...customerRelationships,
  ...customerStorages,
}
