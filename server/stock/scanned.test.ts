/*
 * Checks that a stock check is refused as a whole if a carton was written off between scanning and
 * submitting.
 */
import { expect, test } from 'vitest'
import { demoCodes, openingCode } from '../company/goods'
import { ledger, stockLineOf } from '../scans/ledger'
import { testServers } from '../testing/testServers'

test('a stock check refuses goods that have left since they were scanned', () => {
  const { world, on } = testServers()
  const post = on('A')
  const line = stockLineOf(world, ledger(world)[demoCodes.carton])
  const Codes = [{ Code: demoCodes.carton }, { Code: openingCode(0, 0, 3) }]
  const CodesCheckResult = post('/api/Collect/CheckProductStorageCodes', { Codes })
  post('/api/Bill/CreateProductStorageBreakageBillFromCodes', { Codes: [demoCodes.carton] })
  // Read after the write-off, so the last expectation shows that the refused check itself changed
  // nothing. The error must name the carton that left.
  const left = line.SurplusCount
  expect(() => post('/api/Collect/SubmitProductStorageScanCheck', { CodesCheckResult })).toThrow(
    demoCodes.carton,
  )
  expect(line.SurplusCount).toBe(left)
})
