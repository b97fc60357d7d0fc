import dayjs from 'dayjs'
import { files } from '@/platform/files'
import { formatTime } from '../QLib/dates'

const FOLDER = '_doc/logs'
const dayFile = (day = dayjs()) => day.format('YYYYMMDD')

/** Like `JSON.stringify`, but keeps the message and stack of errors. */
export const toJson = (value: unknown) =>
  JSON.stringify(value, (_, part) =>
    part instanceof Error ? { ...part, message: part.message, stack: part.stack } : part,
  )

const asText = (value: unknown) =>
  ['string', 'number', 'boolean'].includes(typeof value) ? String(value) : toJson(value)

let lines: string[] = []
let writing = false

async function flush() {
  if (writing) return
  writing = true
  // Let the caller continue before anything is written.
  await Promise.resolve()
  while (lines.length > 0) {
    const text = lines.join('')
    lines = []
    try {
      await files.append(`${FOLDER}/${dayFile()}.txt`, text)
    } catch (error) {
      console.error('写入本地日志失败 >>>> ', toJson(error), text)
    }
  }
  writing = false
}

function write(level: 'LOG' | 'INFO' | 'TAG' | 'ERROR', ...values: unknown[]) {
  const line = [formatTime(new Date()), `[${level}]`, '', ...values.map(asText)].join('\t')
  if (level === 'ERROR') console.error(line)
  lines.push(`${line}\n`)
  flush()
}

/** Writes one log file per day on the device, for finding out what went wrong there. */
export const FileLogger = {
  log: (message: string) => write('LOG', message),
  info: (message: string, data: unknown) => write('INFO', message, data),
  /** `area` names the part of the app, such as 【首页】. */
  tag: (area: string, message: string, ...data: [unknown?]) => write('TAG', area, message, ...data),
  error: (area: string, message: string, error: unknown) => write('ERROR', area, message, error),

  /** Deletes the log files older than `days`; 0 stands for 10. */
  async removeFile(days = 0) {
    const oldest = Number(dayFile(dayjs().subtract(days > 0 ? days : 10, 'day')))
    try {
      const names = await files.list(FOLDER)
      console.log('【LOG】', '历史日志数量', names.length)
      await Promise.all(names.filter((name) => Number.parseInt(name, 10) < oldest).map(remove))
    } catch (error) {
      console.log('读取目录失败：', (error as Error).message)
    }
  },

  /** Zips all log files and returns the archive's path. */
  async compress() {
    const { zipSync } = await import('fflate')
    const logs: Record<string, Uint8Array> = {}
    for (const name of await files.list(FOLDER)) logs[name] = await files.read(`${FOLDER}/${name}`)
    const path = `${FOLDER}.zip`
    await files.write(path, new Uint8Array(zipSync(logs)))
    return path
  },
}

const remove = (name: string) =>
  files.remove(`${FOLDER}/${name}`).then(
    () => console.log('删除日志成功', name),
    () => console.log('删除日志失败', name),
  )
