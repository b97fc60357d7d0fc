import { shallowReactive } from 'vue'
import { vibration } from '@/platform/vibration'
import { agrees, ask, events, frontPage, toast } from '@/screen'
import { CodePL, isPlaceCode } from '@/utils/QLib/codes'
import { announce, refuseScan } from '@/utils/QLib/feedback'

/** Why a code isn't taken: a few words, or a notice, which stops the work until it has been read. */
export type Refusal = string | { title: string; message: string; spoken?: string }

/** What becomes of a code in its turn. */
export type Taking = () => Promise<Refusal | undefined>

/** The open notice of refused codes. */
let notice: { message: string; page: unknown } | undefined

/**
 * Says why a code wasn't taken. One that is no longer the latest thing the user did is named, and its notice
 * stays until he has read it; those that waited behind it join it.
 */
export async function tellRefusal(refusal: Refusal, code: string, isLate: boolean) {
  if (typeof refusal === 'string' && !isLate) return refuseScan(refusal)
  const {
    title,
    message,
    spoken = message,
  } = typeof refusal === 'string' ? { title: '扫码提示', message: refusal } : refusal
  const text = isLate ? `${code}\n${message}` : message
  const page = frontPage.value
  const isOpen = notice?.page === page
  vibration.long()
  events.emit('tts', { txt: spoken, append: isOpen })
  if (notice && isOpen) {
    notice.message += `\n\n${text}`
    return
  }
  const opened = shallowReactive({ title, message: text, tone: 'bad' as const, page })
  notice = opened
  await ask(Object.assign(opened, { confirmText: '知道了', cancelText: '' }))
  if (notice === opened) notice = undefined
}

/** A code that tells no product may belong to any. */
export const refuseProduct = (productNum: number, goods: { ProductNum: number }) =>
  productNum !== 0 && productNum !== Number(goods.ProductNum)
    ? '此二维码非当前任务产品码,无法录入！\r\n请重新扫描'
    : undefined

export const refuseLevel = (level: number, expected: number) =>
  level !== expected
    ? `此二维码是[${level}级]码,无法录入！\r\n您需要扫描[${expected}级]码`
    : undefined

export const refusePlace = (code: string) =>
  isPlaceCode(code) ? '此码不是产品包装码，无法录入！' : undefined

/** The label of goods in stock stands for them where their stock is scanned. */
export const refuseMaterialPlace = (code: string) =>
  /^ps\./i.test(code) ? undefined : refusePlace(code)

/** Why a code can't be collected for a line; one that tells neither product nor level can. */
export function refuseCode(
  code: string,
  line: { ProductNum: number; ScanCodeLevel: number },
  { CheckProduct = true, CheckLevel = true } = {},
) {
  const { ProductNum, Level } = CodePL(code)
  return (
    (CheckProduct && refuseProduct(ProductNum, line)) ||
    (CheckLevel && Level !== 0 && refuseLevel(Level, line.ScanCodeLevel)) ||
    undefined
  )
}

export function refuseRepeat() {
  vibration.long()
  toast.bad('该码已在当前任务中扫描过，请扫描其它二维码')
  events.emit('tts', { txt: '重复扫码' })
}

/** Says that a code is collected already. True when the user wants it taken out. */
export function tellRepeat(): Promise<boolean> {
  vibration.long()
  events.emit('tts', { txt: '重复扫码' })
  return agrees({
    title: '校验异常',
    tone: 'bad',
    message: '重复采集，您是否需要删除历史采集的这个码',
    cancelText: '忽略',
    confirmText: '删除此码',
    danger: 'confirm',
  })
}

/** Says that a task has what it asks for. More codes are taken all the same. */
export const tellComplete = () =>
  announce('扫码提示', '已达到任务需求数量，继续采集会超过任务实际产量', '采集目标已完成')
