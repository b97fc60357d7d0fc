import { Capacitor } from '@capacitor/core'
import { VolumeButtons } from '@capacitor-community/volume-buttons'

/** Calls back at each press of a volume key, without changing the volume, until the result is called. */
type ListenToVolumeKeys = (onPress: () => void) => () => void

const phone: ListenToVolumeKeys = (onPress) => {
  const stop = () => void VolumeButtons.clearWatch().catch(() => {})
  // After a restart of the app, the plugin still listens for the previous screens.
  stop()
  VolumeButtons.watchVolume(
    { disableSystemVolumeHandler: true, suppressVolumeIndicator: true },
    (press) => press && onPress(),
  )
  return stop
}

const none: ListenToVolumeKeys = () => () => {}

function choose() {
  // Apple refuses apps in which these keys do anything but change the volume.
  if (Capacitor.getPlatform() === 'android') return phone
  console.info('The volume keys only set the volume here')
  return none
}

export const listenToVolumeKeys = choose()
