/** Two taps that follow each other so soon and so close are one double tap. */
const PAUSE = 300
const SLACK = 20

/** What a finger takes for one surface. */
const surfaceOf = (target: EventTarget | null) =>
  target instanceof Element &&
  target.closest('.doubt-note, .van-popup, .van-overlay, .screen-page > *')

/**
 * Whoever taps twice means what the first tap hit. When that has opened or closed something, the
 * second tap hits nothing there.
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
      // A key makes clicks too, without a place.
      if (!isFinger || event.detail === 0) return
      const { timeStamp: time, clientX: x, clientY: y } = event
      const surface = surfaceOf(event.target)
      const isDoubled = time - last.time < PAUSE && Math.hypot(x - last.x, y - last.y) < SLACK
      if (isDoubled && surface !== last.surface) {
        event.preventDefault()
        event.stopImmediatePropagation()
      }
      last = { time, x, y, surface }
    },
    true,
  )
}
