import type { PublicSupplier } from '@/records/supply'
import { agrees, masked, toast } from '@/screen'
import { UploadFilePromise } from '@/utils/files/fileServer'
import { smallerPicture } from '@/utils/files/smallerPicture'
import { Post } from '@/utils/servers/request'

const LARGEST = 5 * 1024 * 1024

/**
 * Reads a business licence that the user photographs. If there is none or it is illegible, tells the user and
 * returns undefined. `IsSupplier` 0 stands for the user's own company.
 */
export async function readLicence(about: { IsSupplier?: 0 } = {}) {
  const message = '请上传【三证合一】营业执照【正面】图片，大小不超过5M'
  if (!(await agrees({ message }))) return
  const picked = await pickPicture()
  if (!picked) return toast.bad('请选择图片')
  const picture = await smallerPicture(picked)
  if (picture.size > LARGEST) return toast.bad('图片大小不超过5M')
  return masked('识别中', () => read(picture, about)).catch((error): undefined => {
    console.warn(error)
    toast.bad('识别失败,请重新上传')
  })
}

async function read(picture: File, about: { IsSupplier?: 0 }): Promise<PublicSupplier> {
  const ImgUrl = await UploadFilePromise(picture)
  const options = { custom: { auth: true, hideToast: true } }
  const company = await Post('/api/Data/BizLicenseOCR', { ImgUrl, ...about }, options)
  if (!company?.Name) throw new Error('Nothing could be read')
  return company
}

function pickPicture() {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*' })
  input.hidden = true
  // Some web views drop an input outside the document before the user has chosen.
  document.body.append(input)
  return new Promise<File | undefined>((resolve) => {
    input.addEventListener('change', () => resolve(input.files?.[0]))
    input.addEventListener('cancel', () => resolve(undefined))
    input.click()
  }).finally(() => input.remove())
}
