import type { Request } from '@/records'
import { readAllRows } from '@/utils/servers/pages'
import type { RequestOptions } from '@/utils/servers/request'

/** Type of items whose use is recorded in a step of its own, not by feeding them. */
export const PACKAGING = '包材'

/** Loads everything that was picked for a plan. */
export const pickingsOf = (
  query: Request<'/api/produce/QueryProducePlanPickings'>,
  options?: RequestOptions,
) => readAllRows('/api/produce/QueryProducePlanPickings', { PageSize: 200, ...query }, options)
