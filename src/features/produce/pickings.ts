import { continues } from '@/components/list/paging'
import type { Request } from '@/records'
import type { Picking } from '@/records/stock'
import { Post } from '@/utils/request'

/** Its use is told of in a step of its own: production feeds none. */
export const PACKAGING = '包材'

/** Everything that was picked for a plan, however many pages that are. */
export async function pickingsOf(
  query: Request<'/api/produce/QueryProducePlanPickings'>,
): Promise<Picking[]> {
  const all: Picking[] = []
  for (let PageNum = 1; ; PageNum++) {
    const request = { ...query, PageNum, PageSize: 100 }
    const page = await Post('/api/produce/QueryProducePlanPickings', request)
    all.push(...page.ArrayData)
    if (!continues(page)) return all
  }
}
