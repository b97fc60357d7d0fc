import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { $c } from './exact'

test('sums, differences, products and quotients are exact', () => {
  const price = $c('0.1')
  expect(price.add(0.2).value).toBe(0.3)
  expect(price.multiply(3).add(price).subtract($c(0.3)).value).toBe(0.1)
  expect($c(1.005).multiply(1000).value).toBe(1005)
  expect($c(0.3).divide(0.1).value).toBe(3)
  expect(price.value).toBe(0.1)
})

test.each([undefined, null, '', ' ', '-', '.', Number.NaN])('%j counts as 0', (empty) => {
  expect($c(5).add(empty).value).toBe(5)
})

test('is shown as a plain decimal and sent as a number, also from the state of a screen', () => {
  const form = reactive({ Amount: $c('0.00000010') })
  expect(`${form.Amount}`).toBe('0.0000001')
  expect(JSON.stringify({ Amount: form.Amount.add('12.50') })).toBe('{"Amount":12.5000001}')
})
