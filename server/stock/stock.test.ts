import { expect, test } from 'vitest'
import { CodeState } from '../../src/records/trace'
import { demoCodes, openingCode } from '../company/goods'
import { secondCompany } from '../company/secondCompany'
import { ledger, releaseCodes, returnCodes, stockLineOf } from '../scans/ledger'
import { newWorld } from '../world'
import {
  madeOrBought,
  moveStock,
  type StockLine,
  stock,
  stockLogs,
  stockWhere,
  takeOut,
} from './index'
import { allocate } from './sharing'

const cause = { Desc: '报损', BillNo: 'BS1', Loger: '韩大海' }

const sweet = () => {
  const world = newWorld()
  return { world, lines: stockWhere(world, { ItemID: 'M2014' }) }
}
const left = (lines: StockLine[]) => lines.map(({ SurplusCount }) => SurplusCount)

test('stock leaves as a whole or not at all, and is logged', () => {
  const { world, lines } = sweet()
  const [one, other] = lines
  const known = stockLogs(world).length
  const shares = [
    { line: one, count: 1 },
    { line: other, count: 30 },
    { line: other, count: 11 },
  ]
  expect(() => takeOut(world, shares, cause)).toThrow('库存不足')
  expect(left(lines)).toEqual([60, 40])
  takeOut(world, shares.slice(0, 2), cause)
  expect(left(lines)).toEqual([59, 10])
  expect(stockLogs(world)).toHaveLength(known + 2)
})

test('the second company logs its first change once', () => {
  const world = secondCompany(newWorld())
  const [line] = stock(world)
  takeOut(world, [{ line, count: 1 }], cause)
  const changes = stockLogs(world).filter(({ StorageID }) => StorageID === line.ID)
  expect(changes.map(({ CountChange }) => CountChange)).toEqual([-1, line.PurchaseCount])
})

test('a quantity is shared out by age or as it was done by hand, and must add up', () => {
  const { lines } = sweet()
  const [old, young] = lines
  const counts = (...given: Parameters<typeof allocate>) =>
    allocate(...given).map(({ line, count }) => [line.ID, count])
  expect(counts(lines, 60.5, 'CreateTime')).toEqual([
    [old.ID, 60],
    [young.ID, 0.5],
  ])
  const byHand = [
    { ID: young.ID, count: 0.1 },
    { ID: old.ID, count: 0.2 },
  ]
  expect(counts(lines, 0.3, 'Config', byHand)).toEqual([
    [young.ID, 0.1],
    [old.ID, 0.2],
  ])
  // Thirds of a box don't add up exactly.
  expect(counts(lines, 0.3000000000000003, 'Config', byHand)).toHaveLength(2)
  expect(counts(lines, 100, 'Config')).toHaveLength(2)
  expect(() => allocate(lines, 0.4, 'Config', byHand)).toThrow('不一致')
  expect(() => allocate([old], 0.3, 'Config', byHand)).toThrow('不在')
  expect(() => allocate(lines, 2, 'Config')).toThrow('请配置')
  expect(() => allocate(lines, 101, 'CreateTime')).toThrow('库存不足')
})

test('a batch stays the same batch in another warehouse', () => {
  const { world, lines } = sweet()
  const [line] = lines
  const there = () => stock(world).filter(({ BillNo }) => BillNo === line.BillNo)
  moveStock(world, [{ line, count: 20 }], 416, cause)
  moveStock(world, [{ line, count: 5 }], 416, cause)
  expect(there().map(({ WarehouseID, SurplusCount }) => [WarehouseID, SurplusCount])).toEqual([
    [line.WarehouseID, 35],
    [416, 25],
  ])
  expect(madeOrBought(there())).toBe(60)
})

test('counted goods follow their codes', () => {
  const world = newWorld()
  const { carton } = demoCodes
  const [box] = [0, 1].map((number) => openingCode(0, 2, 2, number))
  const line = stockLineOf(world, ledger(world)[carton])
  // There are four cartons of two boxes of three bags each.
  expect(line.SurplusCount).toBe(24)
  releaseCodes(world, [box], CodeState.sold, { ...cause, BillNo: 'XS1' })
  expect(line.SurplusCount).toBe(21)
  releaseCodes(world, [carton], CodeState.sold, { ...cause, BillNo: 'XS2' })
  expect(line.SurplusCount).toBe(18)

  returnCodes(world, [carton], 413, cause)
  const back = stockLineOf(world, ledger(world)[carton])
  expect([back.WarehouseID, back.SurplusCount]).toEqual([413, 3])
  expect(ledger(world)[box].Status).toBe(CodeState.sold)
})
