import { extname } from 'node:path'
import { type CallContext, Refusal } from '../handlers'
import { worldState } from '../world'

const files = worldState('files', () => new Map<string, File>())

/** Stores an uploaded file. Returns its URL without a scheme. */
export function keepFile(form: FormData, { world, origin }: CallContext): string {
  const file = form.get('file')
  if (!(file instanceof File)) throw new Refusal(-1, '没有收到文件')
  const name = `files/${crypto.randomUUID()}${extname(file.name).toLowerCase()}`
  files(world).set(name, file)
  return `${origin.replace(/^\w+:/, '')}/stand-in/${name}`
}

export const storedFile = ({ world }: CallContext, name: string) => files(world).get(name)
