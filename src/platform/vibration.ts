import { Capacitor } from '@capacitor/core'
import { Haptics } from '@capacitor/haptics'

/** Signals the result of a scan to staff who aren't looking at the screen. */
interface Vibration {
  short(): void
  long(): void
  /** Everything is fine, and something else comes next. */
  twice(): void
}

const phone: Vibration = {
  short: () => void Haptics.vibrate({ duration: 15 }),
  long: () => void Haptics.vibrate({ duration: 400 }),
  twice() {
    Haptics.vibrate({ duration: 100 })
    setTimeout(() => Haptics.vibrate({ duration: 100 }), 250)
  },
}

// Safari has no `vibrate`, although the DOM types say so.
const browser: Vibration = {
  short: () => void navigator.vibrate?.(15),
  long: () => void navigator.vibrate?.(400),
  twice: () => void navigator.vibrate?.([100, 150, 100]),
}

export const vibration = Capacitor.isNativePlatform() ? phone : browser
