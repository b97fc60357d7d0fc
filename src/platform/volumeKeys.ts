import { Capacitor } from '@capacitor/core'
import { VolumeButtons } from '@capacitor-community/volume-buttons'

/** Calls at each press of a volume key, which leaves the volume alone, until the result is called. */
type ListenToVolumeKeys = (onPress: () => void) => () => void

const phone: ListenToVolumeKeys = (onPress) => {
  const stop = () => void VolumeButtons.clearWatch().catch(() => {})
  // A restart of the app leaves the plugin listening for the screens before it.
  stop()
  VolumeButtons.watchVolume(
    { disableSystemVolumeHandler: true, suppressVolumeIndicator: true },
    (press) => press && onPress(),
  )
  return stop
}

const none: ListenToVolumeKeys = () => () => {}

function choose() {
  if (Capacitor.isNativePlatform()) return phone
  console.info('A browser does not see the volume keys')
  return none
}

export const listenToVolumeKeys = choose()
