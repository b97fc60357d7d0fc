import { masked, usePage } from '@/screen'
import { type Renewal, useRenewal } from './renewal'

/** How long the user is told that no answer came. */
export const TOLD_FOR = 4000

/**
 * What was sent may have taken effect although its answer was lost, or was refused because a colleague
 * has changed the record. Reads the page's records again, after a lost answer once the user has been told
 * of it, or when the page is back in front, and tries until that works.
 */
export function readAfterFailure(read: () => Promise<unknown>): Renewal {
  const page = usePage()
  const renewal = useRenewal(read)
  let isDoubtful = false

  function readAgain() {
    if (!isDoubtful || !page.isFront.value) return
    isDoubtful = false
    renewal.renew()
  }
  page.on('SubmissionFailed', ({ isUnanswered }) => {
    isDoubtful = true
    if (isUnanswered) setTimeout(readAgain, TOLD_FOR)
    else readAgain()
  })
  page.on('SubmissionReviewed', () => {
    if (page.isFront.value) masked('查询中...', renewal.renew)
  })
  page.onShow(readAgain)
  return renewal
}
