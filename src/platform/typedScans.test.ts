import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { listenToTypedScans } from './typedScans'

const onScan = vi.fn()
const onInput = vi.fn()
let field: HTMLInputElement
let stop: () => void
let now = 1000

beforeEach(() => {
  onScan.mockClear()
  onInput.mockClear()
  field = document.createElement('input')
  document.body.replaceChildren(field)
  stop = listenToTypedScans(onScan)
})
afterEach(() => stop())

/** Acts like a browser: first the key event, then the character, unless the event was prevented. */
function press(key: string, pause: number, more: KeyboardEventInit = {}) {
  now += pause
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more })
  Object.defineProperty(event, 'timeStamp', { value: now })
  const isTaken = !field.dispatchEvent(event)
  if (key.length === 1 && !isTaken) field.value += key
  return isTaken
}

function type(keys: string[], pause: number) {
  now += 1000
  return keys.map((key) => press(key, pause)).pop()
}

test('a scanner’s text is handed over and leaves the field as it was', () => {
  field.value = '12'
  field.addEventListener('input', onInput)
  expect(type(['Shift', 'A', 'b', '-', '1', 'Enter'], 30)).toBe(true)
  expect(onScan).toHaveBeenCalledWith('Ab-1')
  expect(field.value).toBe('12')
  expect(onInput).toHaveBeenCalledOnce()

  type([...'6901234567892', 'Enter'], 2)
  expect(onScan).toHaveBeenLastCalledWith('6901234567892')
  expect(field.value).toBe('12')
  // Some scanners type two line breaks.
  expect(press('Enter', 100)).toBe(true)
})

test('the second line break of a slow scanner presses nothing', () => {
  expect(type([...'K0410012', 'Enter'], 60)).toBe(false)
  expect(press('Enter', 60)).toBe(true)
  expect(press('Enter', 1000)).toBe(false)
})

test('a quick second Enter makes a blank line in a text', () => {
  const lines = document.createElement('textarea')
  document.body.replaceChildren(lines)
  field = lines as HTMLElement as HTMLInputElement
  expect(type([...'牛奶', 'Enter', 'Enter'], 100)).toBe(false)
})

test.each([1, 2, 8])(
  'a scanner that is held up after %i keys still gives the whole code',
  (keys) => {
    const code = [...'K0410010Z9']
    type(code.slice(0, keys), 5)
    press(code[keys], 50)
    for (const key of code.slice(keys + 1)) press(key, 5)
    press('Enter', 50)
    expect(onScan).toHaveBeenCalledExactlyOnceWith('K0410010Z9')
    expect(field.value).toBe('')
  },
)

test.each([
  ['slowly', () => type([...'12345', 'Enter'], 60)],
  ['too little', () => type([...'123', 'Enter'], 5)],
  ['fast, with a rest before Enter', () => [type([...'12345'], 5), press('Enter', 200)][1]],
  [
    'by holding a key',
    () => {
      now += 1000
      for (let i = 0; i < 9; i++) press('1', 30, { repeat: i > 0 })
      return press('Enter', 30)
    },
  ],
])('text that a person types %s is not taken for a scan', (_, typing) => {
  expect(typing()).toBe(false)
  expect(onScan).not.toHaveBeenCalled()
  expect(field.value).not.toBe('')
})

test('a scan leaves all fields as they were if they pass the focus on', () => {
  const first = field
  const second = document.createElement('input')
  document.body.append(second)
  second.value = '7'
  now += 1000
  press('K', 5)
  field = second
  for (const key of [...'0410', 'Enter']) press(key, 5)
  expect(onScan).toHaveBeenCalledExactlyOnceWith('K0410')
  expect([first.value, second.value]).toEqual(['', '7'])
})

/** Types letters and digits while a Chinese input method takes all keys. */
function compose(text: string, pause: number, isSafari = false) {
  now += 1000
  for (const key of [...text, 'Enter']) {
    const place = /[a-z]/i.test(key) ? `Key${key.toUpperCase()}` : `Digit${key}`
    const code = key === 'Enter' ? key : place
    const isComposing = field.value !== ''
    const write = () => {
      if (key !== 'Enter') field.value += key
    }
    if (isSafari) write()
    press('Process', pause, { code, keyCode: 229, shiftKey: /^[A-Z]$/.test(key), isComposing })
    if (!isSafari) write()
  }
}

test('a scan leaves a field as it was in Safari, which reports composed keys late', () => {
  field.value = '牛奶'
  const start = new CompositionEvent('compositionstart', { bubbles: true })
  field.dispatchEvent(Object.defineProperty(start, 'timeStamp', { value: now + 1010 }))
  compose('K0410012', 10, true)
  endComposition()
  expect(onScan).toHaveBeenCalledExactlyOnceWith('K0410012')
  expect(field.value).toBe('牛奶')
})

const endComposition = () =>
  field.dispatchEvent(new CompositionEvent('compositionend', { bubbles: true }))

test('a scan is read through a Chinese input method, but fast Pinyin is not', () => {
  compose('K0410012', 10)
  endComposition()
  expect(onScan).toHaveBeenCalledExactlyOnceWith('K0410012')
  expect(field.value).toBe('')
  compose('niunai', 30)
  compose('hetaotaosu', 60)
  endComposition()
  expect(onScan).toHaveBeenCalledOnce()
  expect(field.value).toBe('niunaihetaotaosu')
})

test('a scan whose composition was cut off is neither lost nor kept for the next one', () => {
  vi.useFakeTimers()
  const onEnd = vi.fn()
  field.addEventListener('compositionend', onEnd)
  compose('K0410012', 10)
  vi.advanceTimersByTime(1000)
  // Otherwise, the field would ignore what is typed next.
  expect(onEnd).toHaveBeenCalledOnce()
  expect(onScan).toHaveBeenCalledExactlyOnceWith('K0410012')
  field.value = '牛奶'
  endComposition()
  expect(onScan).toHaveBeenCalledOnce()
  expect(field.value).toBe('牛奶')
  vi.useRealTimers()
})

test('a short code is a scan if no field has the focus', () => {
  const button = document.createElement('button')
  document.body.replaceChildren(button)
  field = button as HTMLElement as HTMLInputElement
  expect(type([...'B7', 'Enter'], 5)).toBe(true)
  expect(onScan).toHaveBeenCalledExactlyOnceWith('B7')
  // Not even a slow scanner may press the button.
  expect(type([...'K0410012', 'Enter'], 60)).toBe(true)
  expect(onScan).toHaveBeenLastCalledWith('K0410012')
  // A space alone presses the button, but not one within a scan.
  expect(type([' '], 5)).toBe(false)
  expect(type([...'B7 '], 5)).toBe(true)
})

test('a key pressed right before a scan stays in the field', () => {
  type(['7'], 0)
  press('6', 200)
  for (const key of '9012') press(key, 5)
  press('Enter', 5)
  expect(onScan).toHaveBeenCalledWith('69012')
  expect(field.value).toBe('7')
})
