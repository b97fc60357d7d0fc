import { expect, test } from 'vitest'
import { weighedGoods, weightText } from './goodsText'

test.each([
  [40, 'kg', '40kg'],
  [1500, 'g', '1.5kg'],
  [0.003, 'KG', '3g'],
  [0.00002, 't', '20g'],
  [0.4, 'g', '0.4g'],
  [0.125, 'kg', '0.125kg'],
  [0.0000125, 'kg', '0.0125g'],
  [0, 'kg', '0kg'],
])('%s%s reads %s', (amount, unit, text) => expect(weightText(amount, unit)).toBe(text))

test('packages are shown with their weight, if known', () => {
  const box = { PackageUnit: '箱', PackageWeight: 5, WeightUnit: 'kg' }
  expect(weighedGoods(-12, box)).toBe('-12箱(60kg)')
  expect(weighedGoods(2 / 3, { ...box, PackageWeight: 0 })).toBe('0.67箱')
})
