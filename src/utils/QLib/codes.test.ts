import { beforeEach, expect, test, vi } from 'vitest'
import type { CodeType, SysConfig } from '@/records/device'
import { CodePL, String10to62, String62to10, UrlParamsToObj, UrlToCode } from './codes'

const { config, device, company, ShowModal, long } = vi.hoisted(() => ({
  config: {} as SysConfig,
  company: { StoreModel: '' },
  device: { platform: 'android' },
  ShowModal: vi.fn(),
  long: vi.fn(),
}))
vi.mock('@/store', () => ({ store: { SysConfig: config, DeviceInfo: device, StoreInfo: company } }))
vi.mock('@/platform/vibration', () => ({ vibration: { long } }))
vi.mock('./feedback', () => ({ ShowModal }))

beforeEach(() => {
  vi.clearAllMocks()
  Object.assign(config, {
    CodeCompatible: false,
    CutPosition: false,
    CutStart: 0,
    CutLength: 16,
    LimitCodeLength: true,
    LimitCodeLengthItems: [15, 16],
  })
})

const code = 'K2QR5123453ABCDE'
const address = 'https://t.example/q?a=1&'

test.each([
  ['a plain code', code, code],
  ['an address', `${address}c=${code}`, code],
  ['an address with a capital C', `${address}c=&C=${code}`, code],
  ['what stands before a comma', `${address}c=${code},20251102`, code],
  ['a stock code whole', `${address}c=PS.12,7`, 'PS.12,7'],
  ['a material code whole', `${address}c=si.1234567890123456,7`, 'si.1234567890123456,7'],
])('takes %s', (_, text, expected) => {
  expect(UrlToCode(text)).toBe(expected)
  expect(ShowModal).not.toHaveBeenCalled()
})

test.each([
  ['', '扫码无效'],
  [`${address}c=,${code}`, '扫码无效'],
  [`${code}F`, `扫码 ${code}F 长度 17 无效`],
  [`${address}c=PS.`, '扫码 PS. 长度 3 无效'],
  [`${address}c=is.12,7`, '扫码 is.12 长度 5 无效'],
  ['PS.12', '扫码 PS.12 长度 5 无效'],
  ['http://t.example/?x=1', '扫码 http://t.example/?x=1 长度 21 无效'],
])('refuses "%s" aloud', (text, message) => {
  expect(UrlToCode(text)).toBe('')
  expect(ShowModal).toHaveBeenCalledExactlyOnceWith(message, 'tts')
  expect(long).toHaveBeenCalledOnce()
})

test('only pesticide makers accept codes of 32 characters by default', () => {
  const longer = `PD000009991${code}FGHIJ`
  expect(UrlToCode(longer)).toBe('')
  company.StoreModel = '农药'
  expect(UrlToCode(longer)).toBe(longer)
  expect(UrlToCode(`${longer}K`)).toBe('')
  company.StoreModel = ''
})

test('a code typed on an iPhone is the one that its camera reads', () => {
  device.platform = 'ios'
  expect(UrlToCode(code)).toBe(code.toLowerCase())
  expect(UrlToCode('B13-2', 1)).toBe('B13-2')
  device.platform = 'android'
})

test('takes any length in mode 1 or without the length rule', () => {
  expect(UrlToCode('12345', 1)).toBe('12345')
  config.LimitCodeLength = false
  expect(UrlToCode('12345')).toBe('12345')
})

test.each([
  ['the end', { CutStart: 0 }, 'efghijklmnopqrst'],
  ['the end but two', { CutStart: 2 }, 'cdefghijklmnopqr'],
  ['the start', { CutPosition: true, CutStart: 3 }, 'defghijklmnopqrs'],
  ['the start, past the end', { CutPosition: true, CutStart: 5 }, 'fghijklmnopqrst'],
  ['the end, longer than the text', { CutStart: 2, CutLength: 30 }, 'abcdefghijklmnopqrst'],
])('cuts a foreign code from %s', (_, cut, expected) => {
  Object.assign(config, { CodeCompatible: true, LimitCodeLengthItems: [15, 16, 20], ...cut })
  expect(UrlToCode('abcdefghijklmnopqrst')).toBe(expected)
  expect(UrlToCode(`${address}c=${code}`)).toBe(code)
})

test('reads query parameters without decoding them', () => {
  expect(UrlParamsToObj('x')).toBeNull()
  expect(UrlParamsToObj('x?a=%20+&b&c=1=2&a=3?')).toEqual({ a: '3?', b: undefined, c: '1' })
})

test.each([
  [0, 'a'],
  [45, 'J'],
  [61, 'Z'],
  [62, 'ba'],
  ['12345', 'dnh'],
])('writes %s in base 62', (value, text) => expect(String10to62(value)).toBe(text))

test('keeps every digit of a pallet id', () => {
  const ids = ['1234561762041600001', '1234561762041600002']
  expect(ids.map((id) => String(String62to10(String10to62(id))))).toEqual(ids)
})

test('plain numbers contain no product if the task, or else the device, is set to codes of other makers', () => {
  const unread = { ProductNum: 0, Level: 0 }
  const own = { ProductNum: 12345, Level: 3 }
  const read = (CodeType?: CodeType) =>
    ['6101234567890123', code].map((one) => CodePL(one, CodeType && { CodeType }))
  config.CodeType = '自定义码'
  expect(read()).toEqual([unread, own])
  expect(read('单标签码')).toEqual([{ ProductNum: 2, Level: 3 }, own])
  config.CodeType = '单标签码'
  expect(read()).toEqual([{ ProductNum: 2, Level: 3 }, own])
  expect(read('自定义码')).toEqual([unread, own])
})
