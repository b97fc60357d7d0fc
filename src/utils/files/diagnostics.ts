import { zip } from 'fflate'
import { databases } from '@/platform/database'
import { files } from '@/platform/files'
import { toast } from '@/screen'
import { randomId } from '../QLib/randomId'
import { UploadFilePromise } from './fileServer'

const DOCUMENTS = '_doc'
const BACKUPS = '_downloads'

/** Uploads everything that the app keeps on this device, for its developers. */
export async function uploadPrivateDocuments() {
  let failure = '缓存数据压缩失败'
  try {
    const backup = await backUpPrivateDocuments()
    failure = '缓存数据提交失败'
    await UploadFilePromise(backup)
    toast.good('缓存数据提交成功')
  } catch (error) {
    console.error(error)
    toast.bad(failure)
  }
}

/**
 * Zips everything that the app keeps on this device, databases and logs, into "_downloads". Replaces the
 * previous backup.
 */
export async function backUpPrivateDocuments(): Promise<File> {
  const name = `${randomId()}.zip`
  const archive = await compress(await privateDocuments())
  const older = await files.list(BACKUPS).catch(() => [])
  await files.write(`${BACKUPS}/${name}`, archive)
  await Promise.all(older.map((file) => files.remove(`${BACKUPS}/${file}`)))
  return new File([archive], name, { type: 'application/zip' })
}

async function privateDocuments() {
  const [logs, names] = await Promise.all([files.list(DOCUMENTS), databases.names()])
  return Object.fromEntries(
    await Promise.all([
      ...logs.map(async (file) => [file, await files.read(`${DOCUMENTS}/${file}`)] as const),
      ...names.map(async (name) => [`${name}.db`, await databases.read(name)] as const),
    ]),
  )
}

const compress = (documents: Record<string, Uint8Array>) =>
  new Promise<Uint8Array<ArrayBuffer>>((resolve, reject) =>
    zip(documents, (error, archive) =>
      error ? reject(error) : resolve(archive as Uint8Array<ArrayBuffer>),
    ),
  )
