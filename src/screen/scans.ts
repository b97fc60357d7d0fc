import { watch } from 'vue'
import { feedback } from './feedback'
import { frontPage, type LivePage } from './pageStack'

const underWay = new WeakMap<LivePage, Promise<unknown>>()

/** Nothing is collected behind a notice. */
const receiver = ({ overlays, handlers }: LivePage) =>
  overlays.length > 0 ? overlays[overlays.length - 1].scan : handlers.scan

/** Nor into a task that is being submitted. */
const isMasked = () => feedback.masks.length > 0

/** Whether a scan made now would be taken: phone scanning follows the page in front. */
export const takesScans = () =>
  !isMasked() && frontPage.value !== undefined && !!receiver(frontPage.value)

/**
 * Hands a scan to the page in front, or to what lies open over it. It meets the state that the last
 * one left: an error shown meanwhile refuses it.
 */
export async function deliverScan(text: string): Promise<'taken' | 'refused' | 'unwanted'> {
  const page = frontPage.value
  if (!page || !(page.handlers.scan || receiver(page))) return 'unwanted'
  if (isMasked()) return 'refused'
  return betweenScans(page, async () => {
    const scan = receiver(page)
    if (!scan) return 'refused'
    await scan(text)
    return 'taken'
  })
}

/** Waits only while the scan before it is being stored; the next scan waits for this work. */
export function betweenScans<Result>(page: LivePage, work: () => Promise<Result>): Promise<Result> {
  const before = underWay.get(page)
  const turn = before ? endedOrCovered(before, page).then(work) : work()
  // A scan that was refused meanwhile ends before the work that it met.
  const ended = Promise.allSettled([before, turn])
  underWay.set(
    page,
    ended.then(() => {}),
  )
  return turn
}

/** A scan may itself open what asks for the next one. */
function endedOrCovered(before: Promise<unknown>, { overlays }: LivePage) {
  return new Promise<void>((resolve) => {
    const stop = watch(
      () => overlays.length > 0,
      (isCovered) => isCovered && end(),
      { flush: 'sync' },
    )
    const end = () => {
      stop()
      resolve()
    }
    if (overlays.length > 0) end()
    else before.then(end)
  })
}
