import { ref, watch } from 'vue'

const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_PX = 20

/** People who are tired of waiting tap again sooner than this. */
const REST_MS = 2000

/** Returns the part of the screen that people take for one surface. */
const surfaceOf = (target: EventTarget | null) =>
  target instanceof Element &&
  target.closest('.unanswered-note, .van-popup, .van-overlay, .screen-page > *')

/** Whether a tap unfolds or folds a part of its page. */
const isFolding = (target: EventTarget | null) =>
  target instanceof Element && !!target.closest('[aria-expanded]')

/** Whether a tap hits a mask, or a page that is still being read. */
const isInVain = (target: EventTarget | null) =>
  target instanceof Element &&
  !target.closest('button') &&
  !!(target.closest('.mask, .van-skeleton') ?? target.querySelector('.van-skeleton'))

let isFinger = false
let press = { x: 0, y: 0, isInVain: false }
let lastTap = 0
/** The last tap was in vain, and not just the second half of the tap before. */
let isImpatient = false

/** Whether nobody has touched the screen for `REST_MS`, and nothing has appeared where a button was. */
const isAtRest = ref(true)
/** Whether a transparent cover takes the taps that are still coming. */
export const areTapsBlocked = ref(false)
let timer: ReturnType<typeof setTimeout> | undefined

function waitForRest() {
  isAtRest.value = false
  clearTimeout(timer)
  timer = setTimeout(() => {
    isAtRest.value = true
    isImpatient = false
  }, REST_MS)
}

addEventListener(
  'pointerdown',
  ({ pointerType, target, clientX: x, clientY: y }) => {
    isFinger = pointerType === 'touch'
    press = { x, y, isInVain: isInVain(target) }
    waitForRest()
  },
  true,
)
addEventListener(
  'pointerup',
  ({ clientX, clientY, timeStamp }) => {
    // Swipes over a page that is still being read show no impatience.
    if (Math.hypot(clientX - press.x, clientY - press.y) > DOUBLE_TAP_PX) return
    isImpatient = press.isInVain && (isImpatient || timeStamp - lastTap > DOUBLE_TAP_MS)
    lastTap = timeStamp
  },
  true,
)

/**
 * Whether content that has replaced a button takes taps yet, as the first ones are still meant for the button.
 * `shown` returns what identifies the content, or undefined while it is hidden.
 */
export function useTapDelay(shown: () => unknown) {
  const takesTaps = ref(false)
  function appear(now: unknown) {
    takesTaps.value = false
    if (now !== undefined) waitForRest()
  }
  watch(shown, appear, { immediate: true, flush: 'sync' })
  watch(isAtRest, (now) => {
    if (now) takesTaps.value = true
  })
  return takesTaps
}

/** Blocks the taps of a user who is tired of waiting, as they would hit what appears now. */
export function blockImpatientTaps() {
  if (isImpatient) blockTaps()
}

let blockTimer: ReturnType<typeof setTimeout> | undefined

/** Covers the screen for `REST_MS`. Later taps are meant for what has appeared, so they don't prolong this. */
export function blockTaps() {
  areTapsBlocked.value = true
  clearTimeout(blockTimer)
  blockTimer = setTimeout(() => {
    areTapsBlocked.value = false
  }, REST_MS)
}

/**
 * Drops the further taps of a quick series if the first has opened or closed something: the user meant what
 * the first tap hit.
 */
export function dropStrayTaps() {
  let last = {
    time: 0,
    x: 0,
    y: 0,
    surface: surfaceOf(null),
    target: null as Element | null,
    isFolding: false,
    isFinger,
  }
  addEventListener(
    'click',
    (event) => {
      // Keys make clicks too, but without a position.
      if (event.detail === 0) return
      const { timeStamp: time, clientX: x, clientY: y } = event
      const target = event.target as Element
      const surface = surfaceOf(target)
      // For a mouse, the browser counts the clicks, at the speed that the user has set.
      const isDoubled = isFinger
        ? last.isFinger &&
          time - last.time < DOUBLE_TAP_MS &&
          Math.hypot(x - last.x, y - last.y) < DOUBLE_TAP_PX
        : event.detail > 1
      // If the first tap has removed its row, the next row is there now.
      const hasMoved = surface !== last.surface || last.isFolding || !last.target?.isConnected
      if (isDoubled && hasMoved) {
        event.preventDefault()
        event.stopImmediatePropagation()
        // A third tap is still meant for what the first one hit.
        last = { ...last, time, x, y }
        return
      }
      last = { time, x, y, surface, target, isFolding: isFolding(target), isFinger }
    },
    true,
  )
}
