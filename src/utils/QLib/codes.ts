import { vibration } from '@/platform/vibration'
import { readCode } from '@/records/codeLayout'
import { store } from '@/store'
import { ShowModal } from './feedback'

/** Codes of stock and materials, which are kept whole whatever their length. */
const wholeCode = /^(PS|SI|LS|ps|si|ls)\../

/** Tells codes of storage places and material batches, which stand on no package. */
export const isPlaceCode = (code: string) => /^(ps|si|is|ls)\./i.test(code)

/** Trace codes are longer than the labels of packs of bags, on which "B12" is not "b12". */
const LONGEST_LABEL = 10

/** An iPhone reads trace codes in lower case: a code that is typed there must become the same. */
export const asReadHere = (text: string) =>
  store.DeviceInfo.platform === 'ios' && text.length > LONGEST_LABEL ? text.toLowerCase() : text

/**
 * The trace code in a scanned or typed text. When there is none, the user is told and the result is
 * empty. Mode 1 takes codes of any length.
 */
export function UrlToCode(text: string, mode = 0): string {
  const params = UrlParamsToObj(text)
  const traced = params?.c || params?.C
  if (traced && wholeCode.test(traced)) return traced
  const code = traced ? traced.split(',')[0] : cutForeignCode(text)
  if (!code) return refuse('扫码无效')
  if (mode === 0 && !mayBeSoLong(code)) return refuse(`扫码 ${code} 长度 ${code.length} 无效`)
  return asReadHere(code)
}

const PESTICIDE_CODE = 32

/** Whether the device takes codes of this length. No device is set to that of pesticides' codes from the start. */
function mayBeSoLong({ length }: string) {
  const { LimitCodeLength, LimitCodeLengthItems } = store.SysConfig
  const isOfPesticide = length === PESTICIDE_CODE && store.StoreInfo?.StoreModel === '农药'
  return !LimitCodeLength || isOfPesticide || LimitCodeLengthItems?.includes(length) !== false
}

/** Cuts the code out of a text that is no trace address, as set for codes of other makers. */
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

/** The query pairs of an address as they stand, nothing decoded; null when it has no query. */
export function UrlParamsToObj(text: string): Record<string, string | undefined> | null {
  const start = text.indexOf('?') + 1
  if (start === 0) return null
  const pairs = text.slice(start).split('&')
  return Object.fromEntries(pairs.map((pair) => pair.split('=', 2)))
}

export const CodePL = readCode
export const CodeLevel = (code?: string | null) => readCode(code).Level
export const CodePNum = (code?: string | null) => readCode(code).ProductNum

const alphabet = 'abcdefghijklmnopqrstuvwxyz0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ'

/** Pallet ids have more digits than a number holds exactly: pass them as text. */
export function String10to62(value: number | string): string {
  let rest = BigInt(value)
  let text = ''
  do {
    text = alphabet[Number(rest % 62n)] + text
    rest /= 62n
  } while (rest > 0n)
  return text
}

export const String62to10 = (text: string): bigint =>
  [...text].reduce((value, digit) => value * 62n + BigInt(alphabet.indexOf(digit)), 0n)
