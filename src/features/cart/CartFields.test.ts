import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { expect, test } from 'vitest'
import CartFields from './CartFields.vue'

test('keeps half a carton while typing, and takes a 0 only when the field is left', async () => {
  const fields = mount(CartFields, {
    props: { count: 2.5, price: 1, unit: '箱' },
    global: { plugins: [Vant] },
    attachTo: document.body,
  })
  const counts = () => fields.emitted('update:count')?.flat()
  const input = fields.get('input')
  function type(text: string) {
    input.element.value = text
    return input.trigger('input')
  }
  expect([input.element.value, counts()]).toEqual(['2.5', undefined])
  for (const typed of ['', '0', '0.', '0.5']) await type(typed)
  expect(counts()).toEqual([0.5])
  await type('0')
  await input.trigger('focusout')
  expect(counts()).toEqual([0.5, 0])
  // A scan was typed into the field, which has got its 0 back.
  for (const typed of ['069', '0']) await type(typed)
  await input.trigger('change')
  expect(counts()).toEqual([0.5, 0, 69, 0])

  await fields.setProps({ count: 1 })
  await type('1')
  await fields.get('.van-stepper__minus').trigger('click')
  expect(counts()?.at(-1)).toBe(0)
})
