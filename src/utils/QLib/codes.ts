import { vibration } from '@/platform/vibration'
import { PESTICIDE_CODE_LENGTH, readCode } from '@/records/codeLayout'
import type { SysConfig } from '@/records/device'
import { store } from '@/store'
import { ShowModal } from './feedback'

/** Codes of stock and materials are used as they are, whatever their length. */
const wholeCode = /^(PS|SI|LS|ps|si|ls)\../

/** Whether a code belongs to a storage place or a material batch, not to a package. */
export const isPlaceCode = (code: string) => /^(ps|si|is|ls)\./i.test(code)

/** Labels of packs of bags, such as "B12", are shorter than trace codes and case-sensitive. */
export const isPackLabel = ({ length }: string) => length <= 10

/** Makes typed codes match scanned ones: iPhones read trace codes in lower case. */
export const asReadHere = (text: string) =>
  store.DeviceInfo.platform === 'ios' && !isPackLabel(text) ? text.toLowerCase() : text

/** Returns the code in a trace address, as printed on packages. Undefined if the text isn't one. */
export function codeInAddress(text: string): string | undefined {
  const params = UrlParamsToObj(text)
  const code = params?.c || params?.C || undefined
  return code && !wholeCode.test(code) ? code.split(',')[0] : code
}

/**
 * Extracts the trace code from a scanned or typed text. If there is none, tells the user and returns an empty
 * text. Mode 1 accepts codes of any length.
 */
export function UrlToCode(text: string, mode = 0): string {
  const traced = codeInAddress(text)
  if (traced && wholeCode.test(traced)) return traced
  const code = traced ?? cutForeignCode(text)
  if (!code) return refuse('扫码无效')
  if (mode === 0 && !mayBeSoLong(code)) return refuse(`扫码 ${code} 长度 ${code.length} 无效`)
  return asReadHere(code)
}

/** Whether this device accepts codes of this length. Default settings lack that of pesticide codes. */
function mayBeSoLong({ length }: string) {
  const { LimitCodeLength, LimitCodeLengthItems } = store.SysConfig
  const isOfPesticide = length === PESTICIDE_CODE_LENGTH && store.StoreInfo?.StoreModel === '农药'
  return !LimitCodeLength || isOfPesticide || LimitCodeLengthItems?.includes(length) !== false
}

/** Extracts the code from a text that isn't a trace address, as configured for codes of other makers. */
function cutForeignCode(text: string): string {
  const { CodeCompatible, CutPosition, CutStart, CutLength } = store.SysConfig
  if (!CodeCompatible) return text
  const start = CutPosition ? CutStart : Math.max(0, text.length - CutStart - CutLength)
  return text.slice(start, start + CutLength)
}

function refuse(message: string) {
  vibration.long()
  ShowModal(message, 'tts')
  return ''
}

/** Returns the query parameters of an address without decoding them; null if it has no query. */
export function UrlParamsToObj(text: string): Record<string, string | undefined> | null {
  const start = text.indexOf('?') + 1
  if (start === 0) return null
  const pairs = text.slice(start).split('&')
  return Object.fromEntries(pairs.map((pair) => pair.split('=', 2)))
}

/**
 * Reads product and level from a code; 0 if it doesn't contain them. Plain numbers contain neither if the
 * task, or by default this device, is set to codes of other makers.
 */
export const CodePL = (
  code?: string | null,
  { CodeType }: Pick<SysConfig, 'CodeType'> = store.SysConfig,
) => readCode(CodeType === '自定义码' && /^\d+$/.test(code ?? '') ? '' : code)

export const CodeLevel = (code?: string | null) => CodePL(code).Level
export const CodePNum = (code?: string | null) => CodePL(code).ProductNum

const alphabet = 'abcdefghijklmnopqrstuvwxyz0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ'

/** Pass pallet ids as text, as they have more digits than a number holds exactly. */
export function String10to62(value: number | string): string {
  let rest = BigInt(value)
  let text = ''
  do {
    text = alphabet[Number(rest % 62n)] + text
    rest /= 62n
  } while (rest > 0n)
  return text
}

/** Reverses `String10to62`. */
export const String62to10 = (text: string): bigint =>
  [...text].reduce((value, digit) => value * 62n + BigInt(alphabet.indexOf(digit)), 0n)
