import { expect, test } from 'vitest'
import { CalcCodeCount } from './levels'

const boxes = {
  ProductPackageRatio: '1箱:10盒:5瓶',
  CollectCount: '20',
  CodeType: '单标签码' as const,
}

test('a planned count gives the codes of every package level', () => {
  const { LevelRatio, levels, TotalCount } = CalcCodeCount(boxes)
  expect(LevelRatio).toBe('1:10:5')
  expect(TotalCount).toBe(1220)
  const uncollected = { CollectCount: 0, UnPCodeCount: 0 }
  expect(levels).toEqual([
    { Level: 3, Count: 20, BaseLevelCount: 0, unit: '箱', ...uncollected },
    { Level: 2, Count: 200, BaseLevelCount: 10, unit: '盒', ...uncollected },
    { Level: 1, Count: 1000, BaseLevelCount: 5, unit: '瓶', ...uncollected },
  ])
})

test.each([
  [
    'set labels are scanned at the top level only',
    { CodeType: '套标签码' as const },
    [20, 200, 1000],
    20,
  ],
  [
    'three barrels of 60.2 kg need three codes',
    { ProductPackageRatio: '1桶:60.2公斤', CollectCount: '3', CodeType: '套标签码' as const },
    [3, 180.6],
    3,
  ],
  ['a plan of nothing', { CollectCount: '0' }, [0, 0, 0], 0],
  ['a package of one level', { ProductPackageRatio: '1袋' }, [20], 20],
  ['the first number of a ratio is not used', { ProductPackageRatio: '2箱:10盒' }, [20, 200], 220],
])('%s', (_, change, counts, total) => {
  const { levels, TotalCount } = CalcCodeCount({ ...boxes, ...change })
  expect(levels.map(({ Count }) => Count)).toEqual(counts)
  expect(TotalCount).toBe(total)
})
