import { expect, test, vi } from 'vitest'
import { showNamed } from './leadTo'

test('a sentence shows the field that it names most exactly, or none', () => {
  const form = document.createElement('form')
  for (const label of ['', '库房', '留样库房', '留样数量'])
    form.innerHTML += `<div class="van-field"><label class="van-field__label">${label}</label></div>`
  const shown = vi.spyOn(Element.prototype, 'scrollIntoView').mockReturnValue()
  for (const sentence of ['请选择留样库房', '请选择产出入库库房', '单据已作废'])
    showNamed(sentence, form)
  expect(shown.mock.contexts.map((field) => (field as Element).textContent)).toEqual([
    '留样库房',
    '库房',
  ])
})
