import { isMasked, masked, touched, watchUser } from './feedback'
import type { LivePage } from './pageStack'

/** The last piece of work on what each page has scanned; it never fails. */
const underWay = new WeakMap<LivePage, Promise<void>>()

export const hasTurns = (page: LivePage) => underWay.has(page)

/** Does the work on what a page has scanned one piece after the other, in the order of the calls. */
export function inTurn<Result>(
  page: LivePage,
  work: () => Result | Promise<Result>,
): Promise<Result> {
  const before = underWay.get(page)
  async function go() {
    if (before) await before
    try {
      return await work()
    } finally {
      // Whoever waits for the last piece finds that all is done.
      if (underWay.get(page) === ended) underWay.delete(page)
    }
  }
  const turn = go()
  const ended = turn.then(
    () => {},
    () => {},
  )
  underWay.set(page, ended)
  return turn
}

/** Scans that were not taken when their turn had come. */
let refusals = 0

/** Does what becomes of a scan, which gives back why it was refused. */
export const takeInTurn = (page: LivePage, work: () => unknown) =>
  inTurn(page, async () => {
    let isRefused = true
    try {
      isRefused = !!(await work())
    } finally {
      if (isRefused) refusals++
    }
  })

/** What becomes of all that a page has scanned, while that is being settled. It never fails. */
const submissions = new WeakMap<LivePage, Promise<unknown>>()

/** Whether nothing may be added to what a page has scanned. */
export const isClosed = (page: LivePage) => isMasked() || submissions.has(page) || !!page.isHeld

/**
 * Whoever leaves a page, or submits what it holds, waits for what was scanned. False when some of it was
 * refused, which he reads first.
 */
export async function endTurns(page: LivePage): Promise<boolean> {
  if (!hasTurns(page)) return true
  const before = refusals
  touched()
  await masked('保存中...', async () => {
    while (hasTurns(page)) await underWay.get(page)
  })
  return refusals === before
}

/**
 * For what becomes of all that was scanned: nothing more is taken until the work has ended. It gives whether
 * it has sent anything off: no second tap does so again. Undefined when it was not begun.
 */
export async function withoutScans<Result>(
  page: LivePage,
  work: () => Promise<Result>,
): Promise<Result | undefined> {
  const earlier = submissions.get(page)
  if (earlier) {
    // A code that was refused may still be on its way out. Who has tapped twice means a single submission.
    const hasGoneOn = watchUser()
    const isDone = await masked('核验中...', () => earlier)
    return isDone || hasGoneOn() ? undefined : withoutScans(page, work)
  }
  const settling = endTurns(page).then((isReady) => (isReady ? work() : undefined))
  const ended = settling.catch(() => {}).finally(() => submissions.delete(page))
  submissions.set(page, ended)
  await ended
  return settling
}
