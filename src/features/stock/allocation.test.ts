import { expect, test } from 'vitest'
import { sumOf } from '@/utils/amounts/exact'
import {
  allocatedUnits,
  allocationRows,
  intoNewBatch,
  limitCount,
  problemOf,
  setTypedCount,
  sharesOf,
} from './allocation'

const thirds = { unit: '箱', size: 3 }
const batches = [2, 5].map((limit, index) => ({
  ID: index + 1,
  title: '',
  facts: {},
  limit,
}))

test('keeps what was typed, and says when it is more than a batch has', () => {
  const rules = { wanted: 3, measure: { unit: '袋', size: 1 } }
  const rows = allocationRows(batches, rules)
  setTypedCount(rows[0], '11', rows, rules)
  expect(problemOf(rows[0], '盘亏')).toBe('盘亏数量不能大于项目批次库存量')
  setTypedCount(rows[0], '1.1', rows, rules)
  setTypedCount(rows[1], '5', rows, rules)
  expect(rows.map((row) => problemOf(row, '盘亏'))).toEqual([undefined, undefined])
  expect(allocatedUnits(rows)).toBe(6.1)
  setTypedCount(rows[1], '', rows, rules)
  expect(sharesOf(rows)).toEqual([{ ID: 1, units: 1.1, remark: '' }])
})

test('rounded packages are the whole units that they stand for', () => {
  const rules = { wanted: 3, measure: thirds }
  const rows = allocationRows(batches, rules)
  setTypedCount(rows[0], '0.67', rows, rules)
  setTypedCount(rows[1], '0.33', rows, rules)
  const shares = sharesOf(rows)
  expect(shares.map(({ units }) => units)).toEqual([2, 1])
  expect(sharesOf(allocationRows(batches, { measure: thirds, preset: shares }))).toEqual(shares)
})

test('a missing part of a package can be typed as it is shown', () => {
  const rules = { wanted: 13 / 12, measure: { unit: '箱', size: 1 } }
  const rows = allocationRows(batches, rules)
  setTypedCount(rows[0], '1.08', rows, rules)
  expect(sharesOf(rows)[0].units).toBe(13 / 12)
})

test("all of two batches can be taken, although thirds of a box don't add up exactly", () => {
  const limits = [110 / 3, 49 / 3]
  const rules = { wanted: sumOf(limits).value, measure: { unit: '箱', size: 1 } }
  const rows = allocationRows(
    batches.map((batch, index) => ({ ...batch, limit: limits[index] })),
    rules,
  )
  setTypedCount(rows[0], '36.67', rows, rules)
  setTypedCount(rows[1], '16.33', rows, rules)
  expect(rows.map((row) => problemOf(row, '报损'))).toEqual([undefined, undefined])
  expect(sharesOf(rows).map(({ units }) => units)).toEqual(limits)
})

test('a typed quantity is limited to its batch, and then to what is still wanted', () => {
  const rules = { movement: '销售' as const, measure: { unit: '箱', size: 1 } }
  const rows = allocationRows(batches, rules)
  setTypedCount(rows[0], '3', rows, rules)
  expect(limitCount(rows[0], rows, rules)).toBe('不可超过库存数量')
  setTypedCount(rows[1], '4', rows, rules)
  expect(limitCount(rows[1], rows, rules)).toBeUndefined()
  expect(limitCount(rows[1], rows, { ...rules, wanted: 5 })).toBe('不可超过出库数量')
  expect(rows.map(({ typed, units }) => [typed, units])).toEqual([
    ['2', 2],
    ['3', 3],
  ])
})

test('a new batch takes the whole return, and is offered again the next time', () => {
  const rules = { movement: '退货' as const, wanted: 10, measure: { unit: '箱', size: 1 } }
  const known = batches.map((batch) => ({ ...batch, limit: undefined }))
  let rows = allocationRows(known, rules)
  setTypedCount(rows[0], '-3', rows, rules)
  setTypedCount(rows[1], '13', rows, rules)
  limitCount(rows[1], rows, rules)
  expect(sharesOf(rows)).toMatchObject([{ ID: 2, units: 10 }])
  expect(problemOf(rows[0], '退货')).toBe('请输入正确的数量')

  rows = intoNewBatch(rows, { number: 'TH_1', remark: '' }, rules)
  rows = intoNewBatch(rows, { number: 'TH_2', remark: '破损' }, rules)
  const shares = sharesOf(rows)
  expect(shares).toMatchObject([{ ID: 0, units: 10, number: 'TH_2', remark: '破损' }])
  setTypedCount(rows[1], '4', rows, rules)
  expect(limitCount(rows[1], rows, rules)).toBe('不可超过退货数量')
  expect(sharesOf(rows)).toEqual(shares)
  expect(allocationRows(known, { ...rules, preset: shares })).toHaveLength(3)
})
