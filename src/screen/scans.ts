import { countUserAction } from './feedback'
import { frontPage, isPageArriving, type LivePage } from './pageStack'
import { enqueueScan, refusesScans } from './scanQueue'

/** While an overlay is open, only that may take scans: nothing is collected behind a notice. */
const receiver = ({ overlays, handlers }: LivePage) =>
  overlays.length > 0 ? overlays[overlays.length - 1].scan : handlers.scan

/** Whether a scan made now would be taken. Otherwise the phone's volume keys don't start one. */
export const takesScans = () => {
  const page = frontPage.value
  return page !== undefined && !refusesScans(page) && !!receiver(page)
}

/**
 * Passes a scan to the front page or its topmost overlay. The receiver is chosen immediately, so that nothing
 * the user does next affects the scan; only its work waits for that of earlier ones.
 */
export async function deliverScan(text: string): Promise<'taken' | 'refused' | 'unwanted'> {
  const page = frontPage.value
  const scan = page && receiver(page)
  // A scan at this moment is meant for the page that is about to open, or for a field that can't be changed.
  if (!page || !(scan || page.handlers.scan))
    return isPageArriving.value || page?.isLocked ? 'refused' : 'unwanted'
  if (!scan || refusesScans(page)) return 'refused'
  countUserAction()
  const work = scan(text)
  if (work) await enqueueScan(page, work)
  return 'taken'
}
