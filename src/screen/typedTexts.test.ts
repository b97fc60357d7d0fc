import { expect, test } from 'vitest'
import { convertTypedNumbers } from './typedTexts'

test.each([
  ['decimal', '１２。５', '12.5'],
  ['text', '－18。5', '-18.5'],
  ['text', '—18', '-18'],
  ['text', '——18', '-18'],
  [undefined, '整箱１２。', '整箱１２。'],
])('a field with the keys "%s" reads %s as %s', (keys, typed, read) => {
  convertTypedNumbers()
  const field = document.createElement('input')
  if (keys) field.setAttribute('inputmode', keys)
  document.body.append(field)
  let heard = ''
  field.addEventListener('input', () => {
    heard = field.value
  })
  field.value = typed
  field.dispatchEvent(new Event('input', { bubbles: true }))
  expect(heard).toBe(read)
})
