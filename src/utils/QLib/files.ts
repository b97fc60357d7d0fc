import type { Envelope } from '@/records'
import { settings } from '@/settings'
import { postForJson } from '../http'
import { smallerPicture } from '../smallerPicture'

const pictures = ['png', 'jpg', 'jpeg', 'gif', 'bmp']

/** Bytes a millisecond of the slowest line that is still waited for. */
const SLOWEST_LINE = 20

/** Where a stored file can be read. Addresses of file servers come without a scheme, and mean "http:". */
export const fileUrl = (address: string) =>
  new URL(address.replace(/^\/\//, 'http://'), settings.fileHost).href

/** Uploads a file to the file server and gives the address under which it is stored. */
export async function UploadFilePromise(original: File, signal?: AbortSignal): Promise<string> {
  const extension = original.name.slice(original.name.lastIndexOf('.') + 1).toLowerCase()
  const isPicture = pictures.includes(extension)
  const file = isPicture ? await smallerPicture(original) : original
  const form = new FormData()
  // Phones garble a Chinese name on its way; the server gives the file a name of its own anyway.
  form.append('file', file, `upload.${extension}`)
  form.append('user', 'test')
  const { ResData } = (await postForJson(
    settings.fileHost + (isPicture ? '/img/upload' : '/file/upload'),
    { body: form, signal },
    60_000 + file.size / SLOWEST_LINE,
  )) as Envelope
  // A moment for the file server to publish what it has just taken in.
  await new Promise((resolve) => setTimeout(resolve, 500))
  if (!ResData || typeof ResData !== 'string') throw new Error('The file server gave no address')
  return ResData
}
