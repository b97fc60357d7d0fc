const HOLD = 500
/** A finger is never quite still; farther than this it scrolls. */
const SLACK = 10

// There is one finger to press long with.
let timer: ReturnType<typeof setTimeout> | undefined
let start = { x: 0, y: 0 }

const cancel = () => clearTimeout(timer)
const swallow = (event: Event) => event.stopPropagation()
const letTapsThrough = () => removeEventListener('click', swallow, true)

/** Listeners for `v-on`: the handler runs while the finger is still down, and no tap follows. */
export const longPress = (handler: () => void) => ({
  pointerdown({ clientX, clientY }: PointerEvent) {
    cancel()
    start = { x: clientX, y: clientY }
    timer = setTimeout(() => {
      // A mouse clicks after a long press, too, which must do nothing. A finger doesn't: its next touch is a new tap.
      addEventListener('click', swallow, { capture: true, once: true })
      addEventListener('pointerdown', letTapsThrough, { capture: true, once: true })
      handler()
    }, HOLD)
  },
  pointermove({ clientX, clientY }: PointerEvent) {
    if (Math.hypot(clientX - start.x, clientY - start.y) > SLACK) cancel()
  },
  pointerup: cancel,
  pointercancel: cancel,
  contextmenu: (event: Event) => event.preventDefault(),
})
