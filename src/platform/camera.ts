import { Capacitor, type PermissionState, registerPlugin } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'

/** The phone's rear camera, for reading codes. */
interface Camera {
  /** "denied" is final: it can only be changed in the system's settings. */
  access(): Promise<PermissionState>
  askAccess(): Promise<PermissionState>
  openSettings(): void
}

interface CameraAccess {
  checkPermissions(): Promise<{ camera: PermissionState }>
  requestPermissions(): Promise<{ camera: PermissionState }>
  openSettings(): Promise<void>
}

function android(): Camera {
  const plugin = registerPlugin<CameraAccess>('CameraAccess')
  return {
    access: async () => (await plugin.checkPermissions()).camera,
    askAccess: async () => (await plugin.requestPermissions()).camera,
    openSettings: () => void plugin.openSettings(),
  }
}

// Browsers and iOS ask for permission themselves when the camera is opened.
const web: Camera = {
  access: async () => 'granted',
  askAccess: async () => 'granted',
  openSettings() {
    if (Capacitor.isNativePlatform()) location.href = 'app-settings:'
    else console.info('The camera is allowed beside the address of this page')
  },
}

const isAndroid = Capacitor.getPlatform() === 'android'

export const camera = isAndroid ? android() : web

/** Whether the phone's own dialog for pictures also offers its camera. */
export const hasCameraInDialogs = !isAndroid

/** Deletes the photos that were taken for uploads, as Android keeps them. */
export const removePhotos = () =>
  Filesystem.rmdir({
    path: 'Pictures',
    directory: Directory.External,
    recursive: true,
  }).catch(() => {}) // There may be none.

/** Returns a live picture in which codes can be read. */
export function openCamera(): Promise<MediaStream> {
  return navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
  })
}

export function closeCamera(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop()
}

type WithTorch<T> = T & { torch?: boolean }

export function hasTorch(stream: MediaStream) {
  const capabilities: WithTorch<MediaTrackCapabilities> =
    stream.getVideoTracks()[0].getCapabilities?.() ?? {}
  return capabilities.torch === true
}

export function setTorch(stream: MediaStream, torch: boolean) {
  const light: WithTorch<MediaTrackConstraintSet> = { torch }
  return stream.getVideoTracks()[0].applyConstraints({ advanced: [light] })
}
