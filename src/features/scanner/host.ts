import { watch } from 'vue'
import { camera } from '@/platform/camera'
import { listenToScanner } from '@/platform/scannerDevice'
import { speak } from '@/platform/speech'
import { vibration } from '@/platform/vibration'
import { listenToVolumeKeys } from '@/platform/volumeKeys'
import type { AppEvents, ScanRequester } from '@/records/events'
import { deliverScan, events, frontPage, showView, takesScans, tell } from '@/screen'
import { store } from '@/store'
import { FileLogger } from '@/utils/FileLogger'
import { asReadHere } from '@/utils/QLib/codes'
import CameraScan, { type CameraResult } from './CameraScan.vue'

/** A scanner may report one code several times; nobody scans it again so soon. */
const LONGEST_ECHO = 250

/**
 * Reads codes from the hardware and speaks, for the whole app, until the result is called. A
 * handheld has a scanner of its own; a phone reads with its camera, which a volume key opens too.
 */
export function startScannerHost(): () => void {
  const ends: (() => void)[] = [events.on('tts', say), events.on('StartScan', startScan)]
  if (store.IsMobile) ends.push(scanByVolumeKeys())
  if (!store.IsMobile || store.DeviceInfo.platform === 'web') {
    ends.push(listenToScanner(broadcastOf(store.DeviceInfo.brand), withoutEchoes(receive)))
  }
  return () => {
    for (const end of ends) end()
  }
}

/**
 * A handheld scans for the page in front without being asked. For a field of a form it shows the
 * camera, too; its own scanner answers there as well.
 */
function startScan(request: AppEvents['StartScan']) {
  if (typeof request === 'function') scanWithCamera(request)
  else if (store.IsMobile) scanWithCamera()
}

/** Some devices report their brand in capitals. */
function broadcastOf(brand = '') {
  const rows = store.PdaDevice
  const known = Object.keys(rows).find((name) => name.toLowerCase() === brand.toLowerCase())
  return rows[brand] ?? rows[known ?? 'PDA']
}

/** Only where something is scanned: elsewhere the keys set the volume. */
function scanByVolumeKeys() {
  let stop: (() => void) | undefined
  function follow(takesKeys: boolean) {
    stop?.()
    stop = takesKeys ? listenToVolumeKeys(press) : undefined
  }
  // After the page in front has been drawn, and has said whether it takes scans.
  const unwatch = watch(frontPage, (page) => follow(!!page?.handlers.scan), {
    flush: 'post',
    immediate: true,
  })
  return () => {
    unwatch()
    follow(false)
  }
}

function press() {
  if (!takesScans()) return
  vibration.short()
  scanWithCamera()
}

function say({ txt, append }: { txt: string; append?: boolean }) {
  if (store.SysConfig.IsOpenTTS) speak(txt, { append })
}

function receive(text: string) {
  FileLogger.info('设备广播扫码', text)
  deliver(text)
}

/** Drops a text that follows itself too soon. Every other one is a scan, however fast they come. */
function withoutEchoes(handler: (text: string) => void) {
  let last = { text: '', time: 0 }
  return (text: string) => {
    const time = performance.now()
    if (text === last.text && time - last.time < LONGEST_ECHO) return
    last = { text, time }
    handler(text)
  }
}

async function deliver(text: string) {
  if ((await deliverScan(text)) !== 'refused') return
  vibration.long()
  events.emit('tts', { txt: '暂停识别，请确认错误提示！' })
}

let isOpen = false

/** One scan by camera, for whoever asked or else for the page in front. Giving it up answers nobody. */
export async function scanWithCamera(requester: ScanRequester = deliver) {
  if (isOpen) return
  isOpen = true
  const result = await readByCamera().finally(() => {
    isOpen = false
  })
  if (result?.denied) return tellDenied()
  if (!result?.text) return
  const isIos = store.DeviceInfo.platform === 'ios'
  FileLogger.info(isIos ? 'iOS摄像头扫码' : '摄像头扫码', result.text)
  requester(asReadHere(result.text))
}

const readByCamera = async () =>
  (await mayUseCamera()) ? showView<CameraResult>(CameraScan, {}) : undefined

async function mayUseCamera(): Promise<boolean> {
  const access = await camera.access()
  if (access === 'granted') return true
  await tell({
    title: '授权提示',
    message:
      '请授权摄像头拍照权限用于扫描追溯码。如果在扫码页面内还需要读取相册图片识别二维码，您还需同步授予存储读取权限',
    confirmText: '确定',
  })
  const answer = await camera.askAccess()
  if (answer === 'granted') return true
  if (answer !== 'denied') return mayUseCamera()
  await tellDenied()
  return false
}

async function tellDenied() {
  await tell({
    title: '授权请求失败',
    tone: 'bad',
    message: '您已拒绝申请，暂时无法进行扫码出入库操作。您需手动赋予摄像头权限。',
    confirmText: '确定',
  })
  camera.openSettings()
}
