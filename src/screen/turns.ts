import { isMasked, masked, touched } from './feedback'
import type { LivePage } from './pageStack'

/** Runs the work on each page one piece after the other, in the order of the calls. */
function queue() {
  /** The last pieces; they never fail. */
  const underWay = new WeakMap<LivePage, Promise<void>>()

  return {
    has: (page: LivePage) => underWay.has(page),

    run<Result>(page: LivePage, work: () => Result | Promise<Result>): Promise<Result> {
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
    },

    /** Waits under a mask until nothing is under way. */
    end: (page: LivePage, text: string) =>
      masked(text, async () => {
        while (underWay.has(page)) await underWay.get(page)
      }),
  }
}

const scans = queue()
const submissions = queue()

/** For work on what is scanned. */
export const inTurn = scans.run
export const hasTurns = scans.has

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

/** Whether nothing may be added to what a page has scanned. */
export const isClosed = (page: LivePage) => isMasked() || submissions.has(page)

/**
 * Whoever leaves a page, or submits what it holds, waits for what was scanned. False when some of it was
 * refused, which he reads first.
 */
export async function endTurns(page: LivePage): Promise<boolean> {
  if (!scans.has(page)) return true
  const before = refusals
  touched()
  await scans.end(page, '保存中...')
  return refusals === before
}

/**
 * For what becomes of all that was scanned: nothing more is taken until the work has ended. Undefined when it
 * was not begun.
 */
export async function withoutScans<Result>(page: LivePage, work: () => Promise<Result>) {
  // A code that was refused may still be on its way out.
  if (submissions.has(page)) await submissions.end(page, '核验中...')
  return submissions.run(page, async () => ((await endTurns(page)) ? work() : undefined))
}
