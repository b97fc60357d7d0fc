import type { Envelope } from '@/records'
import { settings } from '@/settings'
import { postForJson } from '../http'

const pictures = ['png', 'jpg', 'jpeg', 'gif', 'bmp']

/** Where a stored file can be read. Stored addresses come without a scheme. */
export const fileUrl = (address: string) => new URL(address, settings.fileHost).href

/** Uploads a file to the file server and gives the address under which it is stored. */
export async function UploadFilePromise(file: File): Promise<string> {
  const extension = file.name.slice(file.name.lastIndexOf('.') + 1).toLowerCase()
  const path = pictures.includes(extension) ? '/img/upload' : '/file/upload'
  const form = new FormData()
  // Phones garble a Chinese name on its way; the server gives the file a name of its own anyway.
  form.append('file', file, `upload.${extension}`)
  form.append('user', 'test')
  const { ResData } = (await postForJson(settings.fileHost + path, { body: form })) as Envelope
  // A moment for the file server to publish what it has just taken in.
  await new Promise((resolve) => setTimeout(resolve, 500))
  if (!ResData || typeof ResData !== 'string') throw new Error('The file server gave no address')
  return ResData
}
