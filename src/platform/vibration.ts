import { Capacitor } from '@capacitor/core'
import { Haptics } from '@capacitor/haptics'

/** Lets a worker feel the result of a scan without looking at the screen. */
interface Vibration {
  short(): void
  long(): void
}

const phone: Vibration = {
  short: () => void Haptics.vibrate({ duration: 15 }),
  long: () => void Haptics.vibrate({ duration: 400 }),
}

// Safari has no `vibrate`, although the DOM types promise one.
const browser: Vibration = {
  short: () => void navigator.vibrate?.(15),
  long: () => void navigator.vibrate?.(400),
}

export const vibration = Capacitor.isNativePlatform() ? phone : browser
