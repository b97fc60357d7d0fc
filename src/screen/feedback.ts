import { shallowReactive } from 'vue'

export type Outcome = 'good' | 'bad'

export const NOTICEABLE_WAIT_MS = 1000

export interface Mask {
  readonly text: string
  /** Called when the user stops waiting. If absent, they have to wait. */
  readonly leave?: () => void
}

/** What covers the whole screen: at most one toast or indicator, and the masks of running work. */
export const feedback = shallowReactive({
  toast: '',
  tone: undefined as Outcome | undefined,
  indicator: '',
  masks: shallowReactive<Mask[]>([]),
})

let toastTimer: ReturnType<typeof setTimeout> | undefined

/** Counts touches, keys and scans. A toast that was caused by the latest of them is still needed. */
let userActions = 0
let actionOfToast = 0
export const countUserAction = () => void userActions++
for (const type of ['pointerdown', 'keydown']) addEventListener(type, countUserAction, true)

/** Returns a function that tells whether the user has done anything since. */
export function watchUser(): () => boolean {
  const before = userActions
  return () => userActions !== before
}

const MS_PER_CHARACTER = 120

interface Toast {
  /** Absent if the message reports neither a success nor a failure. */
  tone?: Outcome
  duration?: number
}

function showToast(
  text: string,
  { tone, duration = Math.max(2000, text.length * MS_PER_CHARACTER) }: Toast = {},
) {
  feedback.indicator = ''
  feedback.tone = tone
  feedback.toast = text
  actionOfToast = userActions
  clearTimeout(toastTimer)
  toastTimer = setTimeout(() => {
    feedback.toast = ''
  }, duration)
}

/** Shows a short message in place of the current toast or indicator. `good` and `bad` give it a colour. */
export const toast = Object.assign(showToast, {
  good: (text: string, options?: Toast) => showToast(text, { ...options, tone: 'good' }),
  bad: (text: string, options?: Toast) => showToast(text, { ...options, tone: 'bad' }),
})

/** Hides an older toast, which would cover what opens now. One from the current touch says why it opens. */
export function endOldToast() {
  if (actionOfToast !== userActions) feedback.toast = ''
}

/** Hides an earlier refusal, as the next success shows that it is over. */
export function endOldRefusal() {
  if (feedback.tone === 'bad') endOldToast()
}

/** Shows an indicator that doesn't block the user. Any reply of a server hides it. */
export function showLoading(text: string) {
  endOldToast()
  feedback.indicator = text
}

export function hideLoading() {
  feedback.indicator = ''
}

/** Whether the user is waiting for something they have asked for. */
export const isMasked = () => feedback.masks.length > 0

/** Covers the screen while the work runs. Each mask ends with its own work only. */
export async function masked<Result>(
  cover: string | Mask,
  work: () => Promise<Result>,
): Promise<Result> {
  const mask = typeof cover === 'string' ? { text: cover } : cover
  endOldToast()
  feedback.masks.push(mask)
  try {
    return await work()
  } finally {
    feedback.masks.splice(feedback.masks.indexOf(mask), 1)
  }
}

/** Masks that the user has left, though their work goes on. */
const left = new WeakSet<Mask>()

/** Returns a function that tells whether the user has stopped waiting for what runs behind the present mask. */
export function watchWaiting(): () => boolean {
  const mask = feedback.masks[feedback.masks.length - 1]
  return () => left.has(mask)
}

/** Covers the screen until `ended` resolves. Returns false if the user stops waiting. */
export function waitFor(ended: Promise<unknown>, text: () => string): Promise<boolean> {
  return new Promise((resolve) => {
    const mask = {
      get text() {
        return text()
      },
      leave() {
        left.add(mask)
        end(false)
      },
    }
    function end(isEnded: boolean) {
      const position = feedback.masks.indexOf(mask)
      if (position >= 0) feedback.masks.splice(position, 1)
      resolve(isEnded)
    }
    feedback.masks.push(mask)
    ended.then(() => end(true))
  })
}
