import { Capacitor } from '@capacitor/core'
import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'
import { base64 } from './base64'
import { inOrder } from './inOrder'

/** The app's own files, in "_doc/" and "_downloads/". Writing creates missing folders. */
interface Files {
  append(path: string, text: string): Promise<void>
  write(path: string, bytes: Uint8Array<ArrayBuffer>): Promise<void>
  read(path: string): Promise<Uint8Array<ArrayBuffer>>
  remove(path: string): Promise<void>
  /** Returns the paths of all files in a folder and its subfolders, relative to it. */
  list(folder: string): Promise<string[]>
}

interface Entry {
  name: string
  type: 'file' | 'directory'
}

async function filesBelow(
  folder: string,
  entries: (folder: string) => Promise<Entry[]>,
): Promise<string[]> {
  const lists = (await entries(folder)).map(async ({ name, type }) =>
    type === 'file'
      ? [name]
      : (await filesBelow(`${folder}/${name}`, entries)).map((file) => `${name}/${file}`),
  )
  return (await Promise.all(lists)).flat()
}

async function folderHandle(names: string[], create = false) {
  let folder = await navigator.storage.getDirectory()
  for (const name of names) folder = await folder.getDirectoryHandle(name, { create })
  return folder
}

async function fileHandle(path: string, create = false) {
  const names = path.split('/')
  const file = names.pop() as string
  return (await folderHandle(names, create)).getFileHandle(file, { create })
}

// In a browser, a file is briefly missing while another call replaces it.
const browser = inOrder<Files>({
  async append(path, text) {
    const file = await fileHandle(path, true)
    const writable = await file.createWritable({ keepExistingData: true })
    await writable.seek((await file.getFile()).size)
    await writable.write(text)
    await writable.close()
  },
  async write(path, bytes) {
    const writable = await (await fileHandle(path, true)).createWritable()
    await writable.write(bytes)
    await writable.close()
  },
  async read(path) {
    const file = await (await fileHandle(path)).getFile()
    return new Uint8Array(await file.arrayBuffer())
  },
  async remove(path) {
    const names = path.split('/')
    const file = names.pop() as string
    await (await folderHandle(names)).removeEntry(file)
  },
  list: (folder) =>
    filesBelow(folder, async (path) => {
      const entries: Entry[] = []
      for await (const { name, kind } of (await folderHandle(path.split('/'))).values()) {
        // Chrome also lists its copy of a file that is being written.
        if (!name.endsWith('.crswap')) entries.push({ name, type: kind })
      }
      return entries
    }),
})

const directory = Directory.Data

const phone: Files = {
  async append(path, text) {
    // The plugin also creates missing folders here, although its types don't say so.
    const options = { path, directory, data: text, encoding: Encoding.UTF8, recursive: true }
    await Filesystem.appendFile(options)
  },
  async write(path, bytes) {
    await Filesystem.writeFile({
      path,
      directory,
      data: await base64(new Blob([bytes])),
      recursive: true,
    })
  },
  async read(path) {
    const { uri } = await Filesystem.getUri({ path, directory })
    const file = await fetch(Capacitor.convertFileSrc(uri))
    return new Uint8Array(await file.arrayBuffer())
  },
  remove: (path) => Filesystem.deleteFile({ path, directory }),
  list: (folder) =>
    filesBelow(folder, async (path) => (await Filesystem.readdir({ path, directory })).files),
}

export const files = Capacitor.isNativePlatform() ? phone : browser
