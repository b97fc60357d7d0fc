const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_PX = 20

/** Returns the part of the screen that people take for one surface. */
const surfaceOf = (target: EventTarget | null) =>
  target instanceof Element &&
  target.closest('.doubt-note, .van-popup, .van-overlay, .screen-page > *')

/**
 * Drops the second half of a double tap if the first has opened or closed something: the user meant what the
 * first tap hit.
 */
export function dropStrayTaps() {
  let isFinger = false
  let last = { time: 0, x: 0, y: 0, surface: surfaceOf(null) }
  addEventListener(
    'pointerdown',
    ({ pointerType }) => {
      isFinger = pointerType === 'touch'
    },
    true,
  )
  addEventListener(
    'click',
    (event) => {
      // Keys make clicks too, but without a position.
      if (!isFinger || event.detail === 0) return
      const { timeStamp: time, clientX: x, clientY: y } = event
      const surface = surfaceOf(event.target)
      const isDoubled =
        time - last.time < DOUBLE_TAP_MS && Math.hypot(x - last.x, y - last.y) < DOUBLE_TAP_PX
      if (isDoubled && surface !== last.surface) {
        event.preventDefault()
        event.stopImmediatePropagation()
      }
      last = { time, x, y, surface }
    },
    true,
  )
}
