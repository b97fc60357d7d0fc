import { expect, test } from 'vitest'
import { allocationRows, settle, sharesOf, type } from './allocation'

const thirds = { unit: '箱', size: 3 }
const batches = [2, 5].map((limit, index) => ({
  ID: index + 1,
  title: '',
  facts: {},
  limit,
}))

test('never takes more than a batch has or than is wanted', () => {
  const rules = { wanted: 3, measure: { unit: '袋', size: 1 }, movement: '盘亏' as const }
  const rows = allocationRows(batches, rules)
  type(rows[0], '4', rows, rules)
  expect(settle(rows[0], rows, rules)).toBe('盘亏数量不能大于项目批次库存量')
  type(rows[1], '4', rows, rules)
  expect(settle(rows[1], rows, rules)).toBe('盘亏数量不能大于需配置总数')
  expect(rows.map(({ typed }) => typed)).toEqual(['2', '1'])
  type(rows[0], '', rows, rules)
  expect(sharesOf(rows)).toEqual([{ ID: 2, units: 1, remark: '' }])
})

test('rounded packages are the whole units that they stand for', () => {
  const rules = { wanted: 3, measure: thirds, movement: '报损' as const }
  const rows = allocationRows(batches, rules)
  type(rows[0], '0.67', rows, rules)
  type(rows[1], '0.33', rows, rules)
  expect(rows.map((row) => settle(row, rows, rules))).toEqual([undefined, undefined])
  const shares = sharesOf(rows)
  expect(shares.map(({ units }) => units)).toEqual([2, 1])
  expect(sharesOf(allocationRows(batches, { measure: thirds, preset: shares }))).toEqual(shares)
})

test('a part of a package that is missing can be allocated as it is shown', () => {
  const rules = { wanted: 13 / 12, measure: { unit: '箱', size: 1 }, movement: '盘亏' as const }
  const rows = allocationRows(batches, rules)
  type(rows[0], '1.08', rows, rules)
  expect(settle(rows[0], rows, rules)).toBeUndefined()
  expect(sharesOf(rows)[0].units).toBe(13 / 12)
})
