import { touched } from './feedback'
import { frontPage, isMoving, type LivePage } from './pageStack'
import { isClosed, takeInTurn } from './turns'

/** Nothing is collected behind a notice. */
const receiver = ({ overlays, handlers }: LivePage) =>
  overlays.length > 0 ? overlays[overlays.length - 1].scan : handlers.scan

/** Whether a scan made now would be taken: phone scanning follows the page in front. */
export const takesScans = () => {
  const page = frontPage.value
  return page !== undefined && !isClosed(page) && !!receiver(page)
}

/**
 * Hands a scan to the page in front, or to what lies open over it. Who takes it is settled at once, so that
 * nothing the user does next changes what becomes of it; only the work waits for that of the scans before.
 */
export async function deliverScan(text: string): Promise<'taken' | 'refused' | 'unwanted'> {
  const page = frontPage.value
  const scan = page && receiver(page)
  // Who scans so soon means the page that is about to open.
  if (!page || !(scan || page.handlers.scan)) return isMoving.value ? 'refused' : 'unwanted'
  if (!scan || isClosed(page)) return 'refused'
  touched()
  const work = scan(text)
  if (work) await takeInTurn(page, work)
  return 'taken'
}
