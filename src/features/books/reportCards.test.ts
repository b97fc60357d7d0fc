import { expect, test } from 'vitest'
import { packingText } from './reportCards'

test('what a plan was packed in is told, whoever wrote it down', () => {
  const bag = { ItemName: '包装袋', UsedCount: 20, Unit: '个' }
  const items = [{ ...bag, ItemBrand: '禾溪谷' }, { ...bag, ItemBrand: null }, bag]
  expect(packingText(JSON.stringify(items))).toBe('禾溪谷 包装袋(20个);包装袋(20个);包装袋(20个);')
  expect(['', 'null', '[]'].map(packingText)).toEqual(['', '', ''])
})
