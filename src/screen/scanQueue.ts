import {
  countUserAction,
  isMasked,
  type Mask,
  masked,
  NOTICEABLE_WAIT_MS,
  watchUser,
} from './feedback'
import type { LivePage } from './pageStack'

/** The last queued work on the scans of each page. Never rejects. */
const underWay = new WeakMap<LivePage, Promise<void>>()

export const hasPendingScans = (page: LivePage) => underWay.has(page)

/** Queues work on what a page has scanned. Each piece starts when the one before has ended. */
export function enqueue<Result>(
  page: LivePage,
  work: () => Result | Promise<Result>,
): Promise<Result> {
  const before = underWay.get(page)
  async function go() {
    if (before) await before
    try {
      return await work()
    } finally {
      // Before `ended` resolves: whoever waits for the last piece must find that nothing is left.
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

let refusedScans = 0

/** Returns a function that tells whether a scan has been refused since. */
export function watchRefusedScans(): () => boolean {
  const before = refusedScans
  return () => refusedScans !== before
}

/** Queues the work of a scan, which returns the reason if the scan is refused. */
export async function enqueueScan(page: LivePage, work: () => unknown) {
  let late = 0
  const timer = setTimeout(() => {
    late = 1
    page.lateScans++
  }, NOTICEABLE_WAIT_MS)
  try {
    await enqueue(page, async () => {
      let isRefused = true
      try {
        isRefused = !!(await work())
      } finally {
        if (isRefused) refusedScans++
      }
    })
  } finally {
    clearTimeout(timer)
    page.lateScans -= late
  }
}

interface Check {
  request: AbortController
  timer?: ReturnType<typeof setTimeout>
}

/** In the order of the scans. */
const pendingChecks = new Set<Check>()

/** In ms. Reception is weak in cold stores: staff who get no response scan a package again, or leave it. */
const PATIENCE = 8000

function restartTimer(check: Check) {
  clearTimeout(check.timer)
  check.timer = setTimeout(() => check.request.abort(), PATIENCE)
}

/**
 * Asks the servers about a scanned code until `PATIENCE` is over or the user stops waiting. Requests are then
 * aborted: browsers send no more than six at a time, and hanging ones would keep the next from leaving.
 */
export async function checkScan<Answer>(ask: (givenUp: AbortSignal) => Promise<Answer>) {
  const check: Check = { request: new AbortController() }
  pendingChecks.add(check)
  restartTimer(check)
  try {
    return await ask(check.request.signal)
  } finally {
    const checks = [...pendingChecks]
    // Slow servers answer one request after the other, so the time of the later ones starts only now.
    if (!check.request.signal.aborted) checks.slice(checks.indexOf(check) + 1).forEach(restartTimer)
    clearTimeout(check.timer)
    pendingChecks.delete(check)
    check.request.abort()
  }
}

const endChecks = () => {
  for (const { request } of pendingChecks) request.abort()
}

/** Returns the mask of a page that waits for its scans. Once some are late, the user can stop waiting. */
const coverOf = (page: LivePage, text: string, leave = endChecks): Mask => ({
  get text() {
    return page.lateScans ? `${page.lateScans}个码还在处理...` : text
  },
  get leave() {
    return page.lateScans ? leave : undefined
  },
})

/** The running `afterAllScans` of each page. Never rejects. */
const submissions = new WeakMap<LivePage, Promise<unknown>>()

/** Whether the page takes no further scans. */
export const refusesScans = (page: LivePage) =>
  isMasked() || submissions.has(page) || !!page.isLocked

/**
 * Waits for a page's scans before the user leaves or submits it. If some were refused, which the user has to
 * read first, returns `refused`, or `givenUp` if the user stopped waiting for the servers.
 */
export async function finishScans(page: LivePage): Promise<'taken' | 'refused' | 'givenUp'> {
  if (!hasPendingScans(page)) return 'taken'
  const wasRefused = watchRefusedScans()
  let isGivenUp = false
  function leave() {
    isGivenUp = true
    endChecks()
  }
  countUserAction()
  await masked(coverOf(page, '保存中...', leave), async () => {
    while (hasPendingScans(page)) await underWay.get(page)
  })
  if (!wasRefused()) return 'taken'
  return isGivenUp ? 'givenUp' : 'refused'
}

/**
 * Runs work that needs all scans of a page; no other is taken until it has ended. The work returns whether it
 * has sent anything, which a second tap must not repeat. Undefined if the work wasn't started.
 */
export async function afterAllScans<Result>(
  page: LivePage,
  work: () => Promise<Result>,
): Promise<Result | undefined> {
  const earlier = submissions.get(page)
  if (earlier) {
    // If the earlier work only removed a refused code, this work follows. But if the user has done something
    // since, such as confirming the goods, both taps were meant for a single submission.
    const hasGoneOn = watchUser()
    const isDone = await masked(coverOf(page, '核验中...'), () => earlier)
    return isDone || hasGoneOn() ? undefined : afterAllScans(page, work)
  }
  const settling = finishScans(page).then((end) => (end === 'taken' ? work() : undefined))
  const ended = settling.catch(() => {}).finally(() => submissions.delete(page))
  submissions.set(page, ended)
  await ended
  return settling
}
