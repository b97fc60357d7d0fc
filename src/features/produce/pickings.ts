import type { Request } from '@/records'
import { readAllRows } from '@/utils/servers/pages'

/** Type of items whose use is recorded in a step of its own, not by feeding them. */
export const PACKAGING = '包材'

/** Loads everything that was picked for a plan. */
export const pickingsOf = (query: Request<'/api/produce/QueryProducePlanPickings'>) =>
  readAllRows('/api/produce/QueryProducePlanPickings', query)
