import { expect, test } from 'vitest'
import { makeCode } from '../../src/records/codeLayout'
import { CodeState } from '../../src/records/trace'
import { openingCode } from '../company/goods'
import { ledger, stockLineOf } from '../scans/ledger'
import { testServers } from '../testing/testServers'

const carton = openingCode(0, 0, 3)
const box = openingCode(0, 0, 2)
const bag = openingCode(0, 0, 1)
const fresh = (Level: number, serial = 1) => makeCode({ ProductNum: 1001, Level, serial })

test.each([
  ['code', fresh(2)],
  ['number of another maker', '690123456789012345'],
])('a package with a new %s keeps what is in it and where it lies', (_, NewCode) => {
  const { world, on } = testServers()
  on('phone')('/api/TraceCode/PacakgeReplace', { OldCode: box, NewCode })
  const codes = ledger(world)
  expect([codes[bag].PCode, codes[NewCode].PCode]).toEqual([NewCode, carton])
  expect(codes[box]).toMatchObject({ Status: CodeState.broken, PCode: '' })
  expect(() => on('phone')('/api/TraceCode/PacakgeReplace', { OldCode: carton, NewCode })).toThrow(
    NewCode,
  )
})

test('a broken product is written off, and another one takes its place', () => {
  const { world, on } = testServers()
  const line = stockLineOf(world, ledger(world)[bag])
  const before = { ...line }
  on('phone')('/api/TraceCode/ProductReplace', { OldCode: bag, NewCode: fresh(1) })
  expect(line.SurplusCount).toBe(before.SurplusCount)
  expect([line.PurchaseCount, line.MadeOrBoughtCount]).toEqual([
    before.PurchaseCount + 1,
    before.MadeOrBoughtCount,
  ])
  expect(ledger(world)[fresh(1)]).toMatchObject({ PCode: box, Status: CodeState.collected })
  on('phone')('/api/Bill/CreateProductStorageBreakageBillFromCodes', { Codes: [box] })
  expect(before.SurplusCount - line.SurplusCount).toBe(3)
})

test('only scanned goods are written off, and only once', () => {
  const { world, on } = testServers()
  const line = stockLineOf(world, ledger(world)[bag])
  const before = line.SurplusCount
  const breakCodes = (...Codes: string[]) =>
    on('phone')('/api/Bill/CreateProductStorageBreakageBillFromCodes', { Codes })
  expect(() => breakCodes(bag, carton)).toThrow(bag)
  breakCodes(box, openingCode(0, 1, 1))
  expect(before - line.SurplusCount).toBe(4)
  expect(() => breakCodes(bag)).toThrow('已报损')
})
