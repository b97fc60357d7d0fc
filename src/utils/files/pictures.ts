import { pictures } from '@/platform/pictures'
import { showLoading, showView, toast } from '@/screen'
import PicturePreview from '@/screen/PicturePreview.vue'
import { fileUrl } from './fileServer'

/** Called with the indexes of the picture shown and the action chosen. `close` ends the preview. */
type PictureAction = (picture: number, action: number, close: () => void) => void

/** Shows pictures full screen. A long press offers `actions`, a list joined by ",". */
function ShowImg(addresses: string[] = [], index = 0, actions = '', onAction?: PictureAction) {
  if (addresses.length === 0) return toast.bad('图片无效')
  showView(PicturePreview, {
    pictures: addresses.map(fileUrl),
    first: index,
    actions: actions.split(',').filter(Boolean),
    onAction,
  })
}

/** Shows pictures that can be saved and shared, and deleted if there is a `remove`. */
export function BrowseImgs(addresses: string[], index: number, remove?: (picture: number) => void) {
  const actions = {
    ...(remove && { 删除图片: remove }),
    保存到手机: (picture: number) => SaveImg(addresses[picture]),
    分享给好友: (picture: number) => pictures.share(fileUrl(addresses[picture])),
  }
  ShowImg(addresses, index, Object.keys(actions).join(), (picture, action, close) => {
    const [name, act] = Object.entries(actions)[action]
    act(picture)
    if (name !== '分享给好友') close()
  })
}

async function SaveImg(address: string) {
  showLoading('保存中...')
  try {
    await pictures.save(fileUrl(address))
    toast.good('保存成功')
  } catch (error) {
    console.warn(error)
    toast.bad('保存失败')
  }
}
