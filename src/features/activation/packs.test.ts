import { expect, test } from 'vitest'
import { levelOf, measureOfBags, nameOf, requestedCode } from './packs'

test.each([
  ['B12', 3, '大包码'],
  ['B13-2', 2, '中包码'],
  ['-B13-2', 3, '大包码'],
  ['1003000000000001', 1, '小包码'],
] as const)('the typed code %s belongs to a pack of level %i', (Code, level, name) => {
  expect(levelOf(Code)).toBe(level)
  expect(nameOf({ Code, CodeLevel: level })).toBe(name)
  // Handhelds scan with level 1 until a button is pressed.
  expect(nameOf({ Code, CodeLevel: 1 })).toBe(name)
})

test('short codes are sent with the number of their product', () => {
  const sent = ['B12', '123456789', '1234567890'].map(
    (Code) => requestedCode({ Code, CodeLevel: 3 }, 1003).Code,
  )
  expect(sent).toEqual(['1003_B12', '1003_123456789', '1234567890'])
})

test('bags are counted in the packages that are sold', () => {
  const carton = { Weight: 0.333, PackageWeight: 4, PackageUnit: '箱' }
  expect(measureOfBags(carton)).toEqual({ unit: '箱', size: 12 })
  // Without weights, each bag counts as a package.
  expect(measureOfBags({ ...carton, Weight: 0, PackageWeight: 0 }).size).toBe(1)
})
