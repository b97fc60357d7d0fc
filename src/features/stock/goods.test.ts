import { expect, test, vi } from 'vitest'
import type { ProductStorage } from '@/records/productStock'
import { Post } from '@/utils/servers/request'
import { goodsBatches } from './goods'

vi.mock('@/utils/servers/request')

test('an expired batch is marked when batches are chosen', async () => {
  const rows = ['2020-03-01T00:00:00', '2999-03-01 00:00:00', '0001-01-01 00:00:00'].map(
    (ExpireDate) => ({ ExpireDate }) as ProductStorage,
  )
  vi.mocked(Post).mockResolvedValue(rows)
  const batches = await goodsBatches({ ProductPackageID: 'G2' }, '领料')
  expect(batches.map(({ facts }) => facts.过期日期)).toEqual([
    { text: '2020-03-01 已过期', tone: 'bad' },
    '2999-03-01',
    '',
  ])
})
