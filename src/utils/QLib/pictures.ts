import { pictures } from '@/platform/pictures'
import { showLoading, showView, toast } from '@/screen'
import PicturePreview from '@/screen/PicturePreview.vue'
import { fileUrl } from './files'

/** Gets the positions of the picture shown and of the action chosen; `close` ends the preview. */
type PictureAction = (picture: number, action: number, close: () => void) => void

/** Shows pictures full screen; a long press offers the actions, given as one text joined by ",". */
export function ShowImg(
  addresses: string[] = [],
  index = 0,
  actions = '',
  onAction?: PictureAction,
) {
  if (addresses.length === 0) return toast('图片无效')
  showView(PicturePreview, {
    pictures: addresses.map(fileUrl),
    first: index,
    actions: actions.split(',').filter(Boolean),
    onAction,
  })
}

/** Saves a picture to the phone's photo album. */
export async function SaveImg(address: string) {
  showLoading('保存中...')
  try {
    await pictures.save(fileUrl(address))
    toast('保存成功')
  } catch (error) {
    console.warn(error)
    toast('保存失败')
  }
}
