import { camera, hasCameraInDialogs, removePhotos } from '@/platform/camera'
import { agrees, offer } from '@/screen'

/** Offers the camera before a dialog for pictures opens that doesn't have it. */
export function offerCamera() {
  if (hasCameraInDialogs) return
  removePhotos()
  let isAnswered = false
  const onClick = async (event: MouseEvent) => {
    const input = event.target as HTMLInputElement
    if (isAnswered || input.accept !== 'image/*') return
    event.preventDefault()
    let isCancelled = true
    const open = (withCamera: boolean) => {
      isCancelled = false
      input.toggleAttribute('capture', withCamera)
      isAnswered = true
      if (withCamera) input.addEventListener('cancel', tellIfDenied, { once: true })
      input.click()
      isAnswered = false
    }
    await offer('', { 拍摄: () => open(true), 从相册选择: () => open(false) })
    if (isCancelled) input.dispatchEvent(new Event('cancel'))
  }
  addEventListener('click', onClick, true)
}

/** Without the permission, the system opens no camera, and says nothing if it was refused for good. */
async function tellIfDenied() {
  if ((await camera.access()) === 'granted') return
  const message = '没有摄像头权限，无法拍照。您可以在系统设置中开启。'
  if (await agrees({ title: '授权请求失败', tone: 'bad', message, confirmText: '去设置' }))
    camera.openSettings()
}
