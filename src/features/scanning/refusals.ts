import { shallowReactive } from 'vue'
import { vibration } from '@/platform/vibration'
import { agrees, ask, askTextOrScan, frontPage, isMasked, type Question, toast } from '@/screen'
import { CodePL, isPlaceCode } from '@/utils/QLib/codes'
import { passOnScan, refuseScan, say } from '@/utils/QLib/feedback'
import type { ServerFailure } from '@/utils/servers/request'

/** Why a code is refused: a few words, or a notice, which interrupts the work until it has been read. */
export type Refusal = string | { title: string; message: string; spoken?: string }

/** Returns why the servers refuse a code, or that they haven't answered. */
export const refusalBy = ({ isUnanswered, reason }: ServerFailure) =>
  isUnanswered ? `${reason}，请重新扫描` : reason

/** The work on a scanned code when its turn has come. Returns the reason if the code is refused. */
export type ScanWork = () => Promise<Refusal | undefined>

/**
 * For codes that the user is asked about. The next code doesn't wait for the answer, but is refused, even if
 * both were waiting for the page.
 */
export const oneAtATime =
  (question: (code: string) => Promise<unknown>) =>
  (code: string) =>
  async (): Promise<string | undefined> => {
    if (isMasked()) return '上一个码还在处理，请重新扫描'
    question(code)
  }

/** Lists the reasons with the number of codes, then the codes in the same order. */
function textOf(codes: Map<string, string[]>) {
  const reasons = [...codes].map(([reason, { length }]) =>
    codes.size > 1 || length > 1 ? `${length}个码：${reason}` : reason,
  )
  const lists = [...codes.values()].map((same) => same.join('\n'))
  return [reasons.join('\n'), ...lists].join('\n\n')
}

/** The open notice with its page, and the refused codes that it names, by reason. */
let open: { page: unknown; notice: Question; codes: Map<string, string[]> } | undefined

/**
 * Tells the user why a code was refused. If they have done something else since scanning it (`isLate`), a
 * notice names the code and stays until it has been read; further refused codes are added to it.
 */
export async function tellRefusal(refusal: Refusal, code: string, isLate: boolean) {
  const page = frontPage.value
  const joined = open?.page === page ? open : undefined
  if (typeof refusal === 'string' && !isLate && !joined) return refuseScan(refusal)
  const texts = typeof refusal === 'string' ? { title: '扫码提示', message: refusal } : refusal
  const { title, message, spoken = message } = texts
  // Servers may include the code in their reason. Without it, equal reasons can be grouped.
  const reason = message.replace(code, '…')
  const codes = joined?.codes ?? new Map<string, string[]>()
  vibration.long()
  if (!codes.has(reason)) say(spoken, !!joined)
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

/** Codes without a product number (0) may belong to any product. */
export const productRefusal = (productNum: number, goods: { ProductNum: number }) =>
  productNum !== 0 && productNum !== Number(goods.ProductNum)
    ? '此二维码非当前任务产品码,无法录入！\r\n请重新扫描'
    : undefined

export const levelRefusal = (level: number, expected: number) =>
  level !== expected
    ? `此二维码是[${level}级]码,无法录入！\r\n您需要扫描[${expected}级]码`
    : undefined

export const placeRefusal = (code: string) =>
  isPlaceCode(code) ? '此码不是产品包装码，无法录入！' : undefined

/** For stock scans, where the label of a stored batch (`ps.`) may be scanned in place of its goods. */
export const materialPlaceRefusal = (code: string) =>
  /^ps\./i.test(code) ? undefined : placeRefusal(code)

/** Returns why a code can't be collected for a line. Codes without product and level always can. */
export function codeRefusal(
  code: string,
  line: { ProductNum: number; ScanCodeLevel: number },
  { CheckProduct = true, CheckLevel = true } = {},
) {
  const { ProductNum, Level } = CodePL(code)
  return (
    (CheckProduct && productRefusal(ProductNum, line)) ||
    (CheckLevel && Level !== 0 && levelRefusal(Level, line.ScanCodeLevel)) ||
    undefined
  )
}

export function refuseRepeat() {
  vibration.long()
  toast.bad('该码已在当前任务中扫描过，请扫描其它二维码')
  say('重复扫码')
}

/**
 * Tells the user that a code was collected before, and returns whether to remove it. The notice names the
 * code, as others may have been scanned since.
 */
export function confirmRepeatRemoval({ Code }: { Code: string }): Promise<boolean> {
  vibration.long()
  say('重复扫码')
  return agrees({
    title: '校验异常',
    tone: 'bad',
    message: `${Code}\n重复采集，您是否需要删除历史采集的这个码`,
    cancelText: '忽略',
    confirmText: '删除此码',
    danger: 'confirm',
  })
}

/** Announces that a task has all that it asks for. Further codes are still taken: a scan closes the notice. */
export async function tellComplete() {
  vibration.long()
  say('采集目标已完成')
  const answer = await askTextOrScan({
    title: '扫码提示',
    message: '已达到任务需求数量，继续采集会超过任务实际产量',
    buttons: ['知道了'],
    tone: 'good',
  })
  if (!answer || !('scanned' in answer)) return
  if ((await passOnScan(answer.scanned)) === 'refused') return
  // Speak last, or "采集成功" would cut this off.
  say('任务数量已满，请核对是否多采', true)
}
