import { hasCameraInDialogs, removePhotos } from '@/platform/camera'
import { offer } from '@/screen'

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
      input.click()
      isAnswered = false
    }
    await offer('', { 拍摄: () => open(true), 从相册选择: () => open(false) })
    if (isCancelled) input.dispatchEvent(new Event('cancel'))
  }
  addEventListener('click', onClick, true)
}
