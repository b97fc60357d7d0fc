import { expect, test } from 'vitest'
import type { ReportedOutItem } from '@/records/sales'
import { packingText, soldBatch } from './reportCards'

test('lists the packing materials of a plan, whichever program wrote them', () => {
  const bag = { ItemName: '包装袋', UsedCount: 20, Unit: '个' }
  const items = [{ ...bag, ItemBrand: '禾溪谷' }, { ...bag, ItemBrand: null }, bag]
  expect(packingText(JSON.stringify(items))).toBe('禾溪谷 包装袋(20个);包装袋(20个);包装袋(20个);')
  expect(['', 'null', '[]'].map(packingText)).toEqual(['', '', ''])
})

test('sold goods are qualified, unless their report lacks a result or has another one', () => {
  const sold = { Name: '绿豆饼' } as ReportedOutItem
  const checked = (item: ReportedOutItem) => soldBatch(item).facts.出厂检测
  expect(checked({ ...sold, FactoryReportResult: '不合格' })).toMatchObject({ tone: 'bad' })
  expect(checked({ ...sold, FactoryReportResult: '' })).toMatchObject({ text: '未登记' })
  expect(checked(sold)).toMatchObject({ text: '合格' })
})
