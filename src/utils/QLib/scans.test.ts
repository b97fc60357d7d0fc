import { expect, test, vi } from 'vitest'
import { events } from '@/screen'
import { ScanCode, ScanCodeAppend } from './scans'

test.each([
  ['a new text goes to the end', 'D1,,D2', 'D3', 'D1,D2,D3'],
  ['a known one stays where it is', 'D1,,D2', 'D2', 'D1,D2'],
  ['there is no list yet', undefined, 'D1', 'D1'],
])('a scan is added to a list: %s', (_, list, scanned, result) => {
  const done = vi.fn()
  const end = events.on('StartScan', (answer) => typeof answer === 'function' && answer(scanned))
  ScanCodeAppend(list, done)
  expect(done).toHaveBeenCalledExactlyOnceWith(result)
  end()
})

test('one scan gives the code in the address', () => {
  const done = vi.fn()
  const end = events.on('StartScan', (answer) => {
    if (typeof answer === 'function') answer('https://trace.example/t?c=1234567890123456,x')
  })
  ScanCode(done)
  expect(done).toHaveBeenCalledExactlyOnceWith('1234567890123456')
  end()
})
