import { expect, test, vi } from 'vitest'
import { convertFullWidth, fillFocusedField } from './typedTexts'

convertFullWidth()

/** Types a text into a field, with the cursor at "|", and returns what the field's own listener reads. */
function type(typed: string, attributes: Record<string, string> = {}, isComposing = false) {
  const field = document.createElement('input')
  for (const [name, value] of Object.entries(attributes)) field.setAttribute(name, value)
  document.body.append(field)
  let heard = ''
  field.addEventListener('input', () => {
    const { value, selectionStart } = field
    heard = `${value.slice(0, selectionStart ?? 0)}|${value.slice(selectionStart ?? 0)}`
  })
  field.value = typed.replace('|', '')
  field.setSelectionRange(typed.indexOf('|'), typed.indexOf('|'))
  field.dispatchEvent(new InputEvent('input', { bubbles: true, isComposing }))
  return heard
}

test.each([
  ['decimal', '１２。５|', '12.5|'],
  ['text', '－18。5|', '-18.5|'],
  ['text', '——|18', '-|18'],
])('a field with the keys "%s" reads %s as %s', (inputmode, typed, read) => {
  expect(type(typed, { inputmode })).toBe(read)
})

test('a typed comma is a decimal point on phones, and separates thousands on a PC', () => {
  const decimal = { inputmode: 'decimal' }
  expect(type('1,|', decimal)).toBe('1,|')
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  expect(type('1,|', decimal)).toBe('1.|')
  expect(type('1,250.5|', decimal)).toBe('1,250.5|')
  vi.unstubAllGlobals()
})

test.each([
  ['９０|７０', '90|70'],
  ['Ｂ１２－１|', 'B12-1|'],
  ['B12——|1', 'B12-|1'],
  ['整箱（Ａ级）１２。|', '整箱（A级）12。|'],
  ['华东——一区|', '华东——一区|'],
])('a field for texts reads %s as %s', (typed, read) => {
  expect(type(typed)).toBe(read)
})

test('phone numbers are converted, but neither passwords nor unfinished words', () => {
  expect(type('（０２７）－８８|', { type: 'tel' })).toBe('(027)-88|')
  expect(type('ａ１|', { type: 'password' })).toBe('ａ１|')
  expect(type('ａ１|', { autocomplete: 'new-password' })).toBe('ａ１|')
  expect(type('ａ１|', {}, true)).toBe('ａ１|')
})

test.each([
  ['input', {}, '', 'SF2'],
  ['input', {}, '20260301', undefined],
  ['input', { type: 'search' }, '牛奶', 'SF2'],
  ['textarea', {}, '', 'SF2'],
  ['textarea', {}, 'kg', undefined],
  ['textarea', { class: 'takes-scans' }, 'SF1', 'SF1,SF2'],
  ['textarea', { class: 'takes-scans' }, 'SF1,SF2', 'SF1,SF2'],
  ['textarea', { class: 'takes-scans' }, 'SF1,SF21', 'SF1,SF21,SF2'],
  ['input', { inputmode: 'numeric' }, '12', undefined],
  ['input', { readonly: '' }, '一号库', undefined],
  ['input', { type: 'password' }, 'abc', undefined],
])('a scan of SF2 turns %s %o from "%s" into %s', (tag, attributes, before, after) => {
  const field = document.createElement(tag) as HTMLInputElement
  for (const [name, value] of Object.entries(attributes)) field.setAttribute(name, value)
  document.body.append(field)
  field.value = before
  let isHeard = false
  field.addEventListener('input', () => {
    isHeard = true
  })
  field.focus()
  expect(fillFocusedField('SF2')).toBe(!!after)
  expect(isHeard).toBe(!!after)
  expect(field.value).toBe(after ?? before)
})

test('a scan corrects the one before', () => {
  const field = document.createElement('input')
  document.body.append(field)
  field.focus()
  for (const code of ['SF1', 'SF2']) fillFocusedField(code)
  expect(field.value).toBe('SF2')
})
