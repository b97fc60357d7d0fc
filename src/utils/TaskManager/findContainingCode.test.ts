import { expect, test, vi } from 'vitest'
import { Post } from '../servers/request'
import { findContainingCode } from './findContainingCode'

vi.mock('../servers/request', () => ({ Post: vi.fn(), noToast: {} }))

/** A bag in a box on a pallet, with another box beside it. */
const records: Record<string, object> = { bag: { PCode: 'box', Stack: 'p' }, box: { Stack: 'p' } }
vi.mocked(Post).mockImplementation((async (path: string, { Code }: { Code: string }) =>
  path.endsWith('ByStack')
    ? [{ Code: 'box' }, { Code: 'other' }]
    : { Code: records[Code] }) as never)

test.each([
  ['itself', { bag: '0', box: '0' }, 'bag'],
  ['the package around it', { box: '0' }, 'box'],
  ['what stands for its pallet', { other: '1' }, 'other'],
  ['nothing beside it on the pallet', { other: '0' }, undefined],
])('a refused code came with %s', async (_, collected: Record<string, string>, expected) => {
  const find = async (code: string) => (collected[code] ? { Stack: collected[code] } : null)
  expect(await findContainingCode('bag', find)).toBe(expected)
})
