import type { Envelope } from '@/records'
import { settings } from '@/settings'
import { postForJson } from '../servers/http'
import { smallerPicture } from './smallerPicture'

const pictures = ['png', 'jpg', 'jpeg', 'gif', 'bmp']

const SLOWEST_BYTES_PER_MS = 20

/** Returns the URL of a stored file. File servers send addresses without a scheme, meaning "http:". */
export const fileUrl = (address: string) =>
  new URL(address.replace(/^\/\//, 'http://'), settings.fileHost).href

/** Uploads a file to the file server and returns its address there. */
export async function UploadFilePromise(original: File, signal?: AbortSignal): Promise<string> {
  const extension = original.name.slice(original.name.lastIndexOf('.') + 1).toLowerCase()
  const isPicture = pictures.includes(extension)
  const file = isPicture ? await smallerPicture(original) : original
  const form = new FormData()
  // Phones garble Chinese file names in uploads, and the server renames the file anyway.
  form.append('file', file, `upload.${extension}`)
  form.append('user', 'test')
  const { ResData } = (await postForJson(
    settings.fileHost + (isPicture ? '/img/upload' : '/file/upload'),
    { body: form, signal },
    60_000 + file.size / SLOWEST_BYTES_PER_MS,
  )) as Envelope
  // The file server needs a moment to publish a new file.
  await new Promise((resolve) => setTimeout(resolve, 500))
  if (!ResData || typeof ResData !== 'string') throw new Error('The file server gave no address')
  return ResData
}
