import { events, masked, toast, usePage } from '@/screen'
import { type Renewal, useRenewal } from './renewal'
import { ServerFailure } from './request'

/** How long messages about a missing answer stay on the screen, in ms. */
export const LONG_TOAST_MS = 4000

/**
 * Reloads the page's records after a failed submission, until that works. If the answer was lost, the
 * submission may have taken effect; if it was refused, a colleague may have changed the record. Waits until
 * the user has read that an answer was lost, and until the page is in front.
 */
export function readAfterFailure(read: () => Promise<unknown>): Renewal {
  const page = usePage()
  const renewal = useRenewal(read)
  let mayBeOutdated = false

  function readAgain() {
    if (!mayBeOutdated || !page.isFront.value) return
    mayBeOutdated = false
    renewal.renew()
  }
  page.on('SubmissionFailed', ({ isUnanswered }) => {
    mayBeOutdated = true
    if (isUnanswered) setTimeout(readAgain, LONG_TOAST_MS)
    else readAgain()
  })
  page.on('SubmissionReviewed', () => {
    if (page.isFront.value) masked('查询中...', renewal.renew)
  })
  page.onShow(readAgain)
  return renewal
}

/** Reloads the lists of all open pages as soon as they are in front. */
const reloadLists = () => events.emit('SubmissionFailed', { isUnanswered: false })

/**
 * Reads a record again before it is changed. If the servers refuse, as some do with deleted records, reloads
 * the lists, which may still contain it.
 */
export async function readLatest<Row>(text: string, read: () => Promise<Row>): Promise<Row> {
  try {
    return await masked(text, read)
  } catch (error) {
    if (error instanceof ServerFailure && error.isRefusal) reloadLists()
    throw error
  }
}

/** Tells the user that a record is gone, as colleagues may have deleted or taken it. Reloads lists with it. */
export function reportMissingRecord() {
  toast.bad('记录已不存在，可能已被删除或由他人处理')
  reloadLists()
}
