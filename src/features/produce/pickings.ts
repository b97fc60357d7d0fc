import { readAllRows } from '@/components/list/paging'
import type { Request } from '@/records'
import { Post } from '@/utils/servers/request'

/** Type of items whose use is recorded in a step of its own, not by feeding them. */
export const PACKAGING = '包材'

/** Loads everything that was picked for a plan. */
export const pickingsOf = (query: Request<'/api/produce/QueryProducePlanPickings'>) =>
  readAllRows((page) => Post('/api/produce/QueryProducePlanPickings', { ...query, ...page }))
