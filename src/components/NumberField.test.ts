import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { expect, test } from 'vitest'
import NumberField from './NumberField.vue'

test('opening a record with a tiny weight changes nothing', () => {
  const field = mount(NumberField, { props: { modelValue: 5e-7 }, global: { plugins: [Vant] } })
  expect(field.find('input').element.value).toBe('0.0000005')
  expect(field.emitted('update:modelValue')).toBeUndefined()
})
