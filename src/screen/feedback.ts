import { shallowReactive } from 'vue'

/** Whether something went well. */
export type Outcome = 'good' | 'bad'

/** Milliseconds after which people notice that they wait. */
export const MOMENT = 1000

export interface Mask {
  readonly text: string
  /** Back ends the wait. */
  readonly leave?: () => void
}

/** What lies over the whole screen: at most one toast or indicator, and the masks of running work. */
export const feedback = shallowReactive({
  toast: '',
  tone: undefined as Outcome | undefined,
  indicator: '',
  masks: shallowReactive<Mask[]>([]),
})

let toastTimer: ReturnType<typeof setTimeout> | undefined

/** Touches, keys and scans so far. A toast that belongs to the latest of them is needed still. */
let touches = 0
let touchOfToast = 0
export const touched = () => void touches++
for (const type of ['pointerdown', 'keydown']) addEventListener(type, touched, true)

/** Tells later whether the user has done anything since. */
export function watchUser(): () => boolean {
  const before = touches
  return () => touches !== before
}

/** Milliseconds that it takes to read a character. */
const PACE = 120

interface Toast {
  /** A message without a tone tells neither of a success nor of a refusal. */
  tone?: Outcome
  duration?: number
}

function showToast(
  text: string,
  { tone, duration = Math.max(2000, text.length * PACE) }: Toast = {},
) {
  feedback.indicator = ''
  feedback.tone = tone
  feedback.toast = text
  touchOfToast = touches
  clearTimeout(toastTimer)
  toastTimer = setTimeout(() => {
    feedback.toast = ''
  }, duration)
}

/**
 * A short message; it takes the place of the message and the indicator shown before. That of a success
 * and of a refusal have their colours.
 */
export const toast = Object.assign(showToast, {
  good: (text: string, options?: Toast) => showToast(text, { ...options, tone: 'good' }),
  bad: (text: string, options?: Toast) => showToast(text, { ...options, tone: 'bad' }),
})

/** The toast of an earlier touch would cover what the user opens now; that of this touch says why it opens. */
export function endOldToast() {
  if (touchOfToast !== touches) feedback.toast = ''
}

/** The next success shows that a refusal is over. */
export function endOldRefusal() {
  if (feedback.tone === 'bad') endOldToast()
}

/** An indicator under which the user can go on. Any reply of a server takes it away. */
export function showLoading(text: string) {
  endOldToast()
  feedback.indicator = text
}

export function hideLoading() {
  feedback.indicator = ''
}

/** Whether the user waits for something that he has asked for. */
export const isMasked = () => feedback.masks.length > 0

/** Covers the screen while the work runs. Each mask ends with its own work and nothing else. */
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

/** Covers the screen until something has ended. False when the user would not wait for it. */
export function waitFor(ended: Promise<unknown>, text: () => string): Promise<boolean> {
  return new Promise((resolve) => {
    const mask = {
      get text() {
        return text()
      },
      leave: () => end(false),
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
