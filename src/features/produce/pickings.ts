import { everyRow } from '@/components/list/paging'
import type { Request } from '@/records'
import { Post } from '@/utils/request'

/** Its use is told of in a step of its own: production feeds none. */
export const PACKAGING = '包材'

/** Everything that was picked for a plan. */
export const pickingsOf = (query: Request<'/api/produce/QueryProducePlanPickings'>) =>
  everyRow((page) => Post('/api/produce/QueryProducePlanPickings', { ...query, ...page }))
