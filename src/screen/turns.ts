import { isMasked, type Mask, MOMENT, masked, touched, watchUser } from './feedback'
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
export async function takeInTurn(page: LivePage, work: () => unknown) {
  let late = 0
  const timer = setTimeout(() => {
    late = 1
    page.lateScans++
  }, MOMENT)
  try {
    await inTurn(page, async () => {
      let isRefused = true
      try {
        isRefused = !!(await work())
      } finally {
        if (isRefused) refusals++
      }
    })
  } finally {
    clearTimeout(timer)
    page.lateScans -= late
  }
}

/** What the servers are being asked about scanned codes. */
const checks = new Set<AbortController>()

/**
 * Asks the servers about a scanned code for as long as the user waits. A question that is given up is taken
 * back: browsers send no more than six at a time, and those that hang would keep the next ones from leaving.
 */
export async function checkScan<Answer>(ask: (givenUp: AbortSignal) => Promise<Answer>) {
  const check = new AbortController()
  checks.add(check)
  try {
    return await ask(check.signal)
  } finally {
    checks.delete(check)
    check.abort()
  }
}

const endChecks = () => {
  for (const check of checks) check.abort()
}

/** Covers a page that waits for its scans. Once some of them are late, the user need not wait for the servers. */
const coverOf = (page: LivePage, text: string, leave = endChecks): Mask => ({
  get text() {
    return page.lateScans ? `${page.lateScans}个码还在处理...` : text
  },
  get leave() {
    return page.lateScans ? leave : undefined
  },
})

/** What becomes of all that a page has scanned, while that is being settled. It never fails. */
const submissions = new WeakMap<LivePage, Promise<unknown>>()

/** Whether nothing may be added to what a page has scanned. */
export const isClosed = (page: LivePage) => isMasked() || submissions.has(page) || !!page.isHeld

/**
 * Whoever leaves a page, or submits what it holds, waits for what was scanned. When some of it was refused, he
 * reads that first; `givenUp` when he had no patience with the servers.
 */
export async function endTurns(page: LivePage): Promise<'taken' | 'refused' | 'givenUp'> {
  if (!hasTurns(page)) return 'taken'
  const before = refusals
  let isGivenUp = false
  function leave() {
    isGivenUp = true
    endChecks()
  }
  touched()
  await masked(coverOf(page, '保存中...', leave), async () => {
    while (hasTurns(page)) await underWay.get(page)
  })
  if (refusals === before) return 'taken'
  return isGivenUp ? 'givenUp' : 'refused'
}

/**
 * For what becomes of all that was scanned: no further scan is taken until the work has ended. The work tells
 * whether it has sent anything off: a second tap must not do so again. Undefined when it was not begun.
 */
export async function withoutScans<Result>(
  page: LivePage,
  work: () => Promise<Result>,
): Promise<Result | undefined> {
  const earlier = submissions.get(page)
  if (earlier) {
    // When the earlier work has only taken out a refused code, this work follows. Whoever has gone on since
    // then, for example by confirming the goods, had tapped twice for a single submission.
    const hasGoneOn = watchUser()
    const isDone = await masked(coverOf(page, '核验中...'), () => earlier)
    return isDone || hasGoneOn() ? undefined : withoutScans(page, work)
  }
  const settling = endTurns(page).then((end) => (end === 'taken' ? work() : undefined))
  const ended = settling.catch(() => {}).finally(() => submissions.delete(page))
  submissions.set(page, ended)
  await ended
  return settling
}
