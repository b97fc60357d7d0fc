const HOLD = 500
/** In px. A finger is never quite still, but beyond this it scrolls. */
const SLACK = 10

// Shared by all elements, as there is only one long press at a time.
let timer: ReturnType<typeof setTimeout> | undefined
let start = { x: 0, y: 0 }

const cancel = () => clearTimeout(timer)
const swallow = (event: Event) => event.stopPropagation()
const letTapsThrough = () => removeEventListener('click', swallow, true)

/** Returns listeners for `v-on`. The handler runs while the finger is still down, and no tap follows. */
export const longPress = (handler: () => void) => ({
  pointerdown({ clientX, clientY }: PointerEvent) {
    cancel()
    start = { x: clientX, y: clientY }
    timer = setTimeout(() => {
      // A mouse still clicks after a long press, which must be ignored. A finger's next touch is a new tap.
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
