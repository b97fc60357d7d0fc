import { watch } from 'vue'
import { camera } from '@/platform/camera'
import { listenToScanner } from '@/platform/scannerDevice'
import { speak } from '@/platform/speech'
import { LONGEST_ECHO } from '@/platform/typedScans'
import { vibration } from '@/platform/vibration'
import { listenToVolumeKeys } from '@/platform/volumeKeys'
import type { AppEvents, ScanRequester } from '@/records/events'
import { events, fillFocusedField, frontPage, showView, takesScans, tell } from '@/screen'
import { currentUserKey, scannerOf, store } from '@/store'
import { FileLogger } from '@/utils/device/FileLogger'
import { asReadHere, codeInAddress } from '@/utils/QLib/codes'
import { passOnScan, refuseScan } from '@/utils/QLib/feedback'
import CameraScan, { type CameraResult } from './CameraScan.vue'

let stop: (() => void) | undefined

/**
 * Reads codes from the hardware and speaks, for the whole app. Returns a function that stops it, which the
 * next start does, too. Handhelds have their own scanner. Phones use the camera, which a volume key can open on
 * Android.
 */
export function startScannerHost(): () => void {
  stop?.()
  const ends: (() => void)[] = [events.on('tts', say), events.on('StartScan', startScan)]
  if (store.IsMobile) ends.push(scanByVolumeKeys())
  if (!store.IsMobile || store.DeviceInfo.platform === 'web') {
    ends.push(listenToScanner(scannerOf(store.DeviceInfo.brand), withoutEchoes(receive)))
  }
  stop = () => {
    for (const end of ends.splice(0)) end()
  }
  return stop
}

/**
 * Opens the camera on a phone, and for a field of a form also on a handheld. Otherwise, handhelds scan for
 * the page in front without being asked. Their scanner also works while the camera is open.
 */
function startScan(request: AppEvents['StartScan']) {
  if (typeof request === 'function') scanWithCamera(request)
  else if (store.IsMobile) scanWithCamera()
}

/** Only takes the keys on pages that scan, as they set the volume elsewhere. */
function scanByVolumeKeys() {
  let stop: (() => void) | undefined
  function setListening(takesKeys: boolean) {
    stop?.()
    stop = takesKeys ? listenToVolumeKeys(press) : undefined
  }
  // Wait until the page in front has rendered, and registered whether it takes scans.
  const unwatch = watch(frontPage, (page) => setListening(!!page?.handlers.scan), {
    flush: 'post',
    immediate: true,
  })
  return () => {
    unwatch()
    setListening(false)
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
  // Many handhelds add a line break, as if Enter had been typed.
  deliver(text.trim())
}

/** Drops a text that repeats the last one too soon. All others are scans, however fast they come. */
function withoutEchoes(handler: (text: string) => void) {
  let last = { text: '', time: 0 }
  return (text: string) => {
    const time = performance.now()
    if (text === last.text && time - last.time < LONGEST_ECHO) return
    last = { text, time }
    handler(text)
  }
}

/** Titles of the pages where users have scanned last, by user. */
const lastScanPages = new Map<string, string>()

async function deliver(text: string) {
  const user = currentUserKey()
  const title = frontPage.value?.title
  const end = await passOnScan(text)
  if (end === 'taken') lastScanPages.set(user, title ?? '')
  if (end !== 'unwanted' || fillFocusedField(codeInAddress(text) ?? text)) return
  // Users who scan on after an interruption, or after leaving a task by mistake, believe the code is collected.
  const last = lastScanPages.get(user)
  // A list of tasks may have the same title as the page that scans for them.
  refuseScan(`此码未采集，请先打开${last && last !== title ? `【${last}】` : '采集任务'}再扫码`)
}

let isOpen = false

/** Scans one code by camera, for `requester` or else for the page in front. Calls nobody if cancelled. */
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
  requester(asReadHere(result.text.trim()))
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
