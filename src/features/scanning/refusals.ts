import { shallowReactive } from 'vue'
import { vibration } from '@/platform/vibration'
import { agrees, ask, events, frontPage, isMasked, type Question, toast } from '@/screen'
import { CodePL, isPlaceCode } from '@/utils/QLib/codes'
import { announce, refuseScan } from '@/utils/QLib/feedback'
import type { ServerFailure } from '@/utils/request'

/** Why a code isn't taken: a few words, or a notice, which stops the work until it has been read. */
export type Refusal = string | { title: string; message: string; spoken?: string }

/** Why the servers don't take a code, or that they have not answered. */
export const refusalBy = ({ isUnanswered, reason }: ServerFailure) =>
  isUnanswered ? `${reason}，请重新扫描` : reason

/** The work on a scanned code when its turn has come. Gives why the code is refused, if it is. */
export type Taking = () => Promise<Refusal | undefined>

/**
 * For codes about which the user is asked something. The next code doesn't wait for his answer: it is refused,
 * also when both codes have waited for the page.
 */
export const askingAbout =
  (question: (code: string) => Promise<unknown>) =>
  (code: string): Taking =>
  async () => {
    if (isMasked()) return '上一个码还在处理，请重新扫描'
    question(code)
  }

/** First why codes were refused, and how many, then the codes, in the same order. */
function textOf(codes: Map<string, string[]>) {
  const reasons = [...codes].map(([reason, { length }]) =>
    codes.size > 1 || length > 1 ? `${length}个码：${reason}` : reason,
  )
  const lists = [...codes.values()].map((same) => same.join('\n'))
  return [reasons.join('\n'), ...lists].join('\n\n')
}

/** The notice that is open, with its page and the codes that it names, by why they were refused. */
let open: { page: unknown; notice: Question; codes: Map<string, string[]> } | undefined

/**
 * Says why a code wasn't taken. When the user has done something else since he scanned it, a notice names the
 * code, and stays until he has read it; further refused codes join that notice.
 */
export async function tellRefusal(refusal: Refusal, code: string, isLate: boolean) {
  const page = frontPage.value
  const joined = open?.page === page ? open : undefined
  if (typeof refusal === 'string' && !isLate && !joined) return refuseScan(refusal)
  const told = typeof refusal === 'string' ? { title: '扫码提示', message: refusal } : refusal
  const { title, message, spoken = message } = told
  // Servers may name the code in their reason, which many share.
  const reason = message.replace(code, '…')
  const codes = joined?.codes ?? new Map<string, string[]>()
  vibration.long()
  if (!codes.has(reason)) events.emit('tts', { txt: spoken, append: !!joined })
  codes.set(reason, [...(codes.get(reason) ?? []), code])
  if (joined) {
    joined.notice.message = textOf(codes)
    return
  }
  const notice: Question = shallowReactive({
    title,
    message: isLate ? textOf(codes) : message,
    tone: 'bad',
    confirmText: '知道了',
    cancelText: '',
  })
  const opened = { page, notice, codes }
  open = opened
  await ask(notice)
  if (open === opened) open = undefined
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

/** For scans of stock, where the label of stored goods stands for them: only other places are refused. */
export const refuseMaterialPlace = (code: string) =>
  /^ps\./i.test(code) ? undefined : refusePlace(code)

/** Why a code can't be collected for a line. A code that tells neither product nor level can. */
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

/**
 * Says that a code is collected already. True when the user wants it taken out. The notice names the code:
 * he may have scanned others since.
 */
export function tellRepeat({ Code }: { Code: string }): Promise<boolean> {
  vibration.long()
  events.emit('tts', { txt: '重复扫码' })
  return agrees({
    title: '校验异常',
    tone: 'bad',
    message: `${Code}\n重复采集，您是否需要删除历史采集的这个码`,
    cancelText: '忽略',
    confirmText: '删除此码',
    danger: 'confirm',
  })
}

/** Says that a task has what it asks for. More codes are taken all the same. */
export const tellComplete = () =>
  announce('扫码提示', '已达到任务需求数量，继续采集会超过任务实际产量', '采集目标已完成')
