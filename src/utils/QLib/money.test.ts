import { expect, test } from 'vitest'
import { DxMoney, moneyText, priceText } from './money'

test.each([
  [0, '零元整'],
  [0.5, '零元伍角零分'],
  [0.000_000_1, '零元整'],
  [1.239, '壹元贰角叁分'],
  [100, '壹佰元整'],
  [1005.07, '壹仟零伍元零角柒分'],
  [1234.5, '壹仟贰佰叁拾肆元伍角零分'],
  [1234.56, '壹仟贰佰叁拾肆元伍角陆分'],
  [101_000, '壹拾万壹仟元整'],
  [100_000_000, '壹亿元整'],
  [123_456_789_012.34, '壹仟贰佰叁拾肆亿伍仟陆佰柒拾捌万玖仟零壹拾贰元叁角肆分'],
  [1_000_000_000_000, ''],
  [-5, ''],
])('writes %d in capital numerals', (amount, text) => expect(DxMoney(amount)).toBe(text))

test.each([
  [1234567.5, '¥1,234,567.50'],
  ['-8650.405', '-¥8,650.41'],
  [32.035, '¥32.04'],
  [0, '¥0.00'],
])('%s is written as %s', (amount, text) => {
  expect(moneyText(amount)).toBe(text)
})

test.each([
  [0.125, '袋', '¥0.125/袋'],
  [1115, '箱', '¥1,115.00/箱'],
  [96.5, '', '¥96.50'],
  [100 / 3, '盒', '¥33.3333/盒'],
  [undefined, '箱', '--'],
])('a price of %s a %s is written as %s', (price, unit, text) => {
  expect(priceText(price, unit)).toBe(text)
})
