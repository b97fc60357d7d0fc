import { expect, test } from 'vitest'
import { CalcCodeCount } from './levels'
import { countCode, expectedLevel } from './packing'

function start(ProductPackageRatio: string, CollectCount: number) {
  const { levels, TotalCount } = CalcCodeCount({
    ProductPackageRatio,
    CollectCount,
    CodeType: '单标签码',
  })
  /** Counts this many codes. Returns the levels expected for them and for the next one. */
  const collect = (codes: number) => {
    const expected = [expectedLevel(levels)]
    const steps = []
    while (steps.length < codes) {
      steps.push(countCode(levels, TotalCount))
      expected.push(expectedLevel(levels))
    }
    return { expected: expected.join(''), last: steps[codes - 1] }
  }
  return { levels, collect }
}

test('packages are collected from the smallest up, one after the other', () => {
  const { levels, collect } = start('1箱:2盒:3袋', 2)
  expect(collect(9)).toEqual({ expected: '1112111231', last: 'nextPackage' })
  expect(collect(9)).toEqual({ expected: '1112111231', last: 'complete' })
  expect(levels.map(({ CollectCount }) => CollectCount)).toEqual([2, 4, 12])
  expect(levels.map(({ UnPCodeCount }) => UnPCodeCount)).toEqual([2, 0, 0])
  expect(collect(9)).toEqual({ expected: '1112111231', last: 'nextPackage' })

  expect(start('1袋', 2).collect(3)).toEqual({ expected: '1111', last: 'continue' })
})

test('a package that is full when the task is complete still gets its code', () => {
  const { levels, collect } = start('1箱:2盒:3袋', 1)
  levels[0].CollectCount = 1 // a carton that was closed half empty
  expect(collect(8)).toEqual({ expected: '111211123', last: 'complete' })
})

test.each([
  ['an open package is filled up', [0, 1, 2], 1],
  ['a full one gets its code', [0, 1, 3], 2],
  ['the smallest full one comes first', [0, 2, 4], 2],
  ['the top level is never packed', [5, 0, 0], 1],
])('after a recount, %s', (_, loose, level) => {
  const { levels } = start('1箱:2盒:3袋', 9)
  for (const [index, count] of loose.entries()) levels[index].UnPCodeCount = count
  expect(expectedLevel(levels)).toBe(level)
})
