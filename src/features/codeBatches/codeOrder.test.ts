import { expect, test, vi } from 'vitest'
import { Post } from '@/utils/servers/request'
import { noOrder, orderableCodes, orderCodes, proposedName, relationProblem } from './codeOrder'

vi.mock('@/utils/servers/request', () => ({ Post: vi.fn() }))

const product = { ProductNum: 1001, ProductName: '禾溪谷  核桃桃酥' }
const size = { ProductPackageID: 'G10013', ProductPackageName: '3级 1箱:2盒:3袋(500g)' }
const asked = { CodeCount: '500', Name: 'N' }

test.each([
  ['通用追溯码', 'CreateNomalTraceCodeBatch', { Type: 0, Level: '0' }, '通用码_L0'],
  ['通用级别码', 'CreateNomalTraceCodeBatch', { Type: 2, Level: '1' }, '通用码_L1'],
  ['三联标签码', 'CreateNomalTraceCodeBatch', { Type: 2, Level: '2' }, '通用码_L2'],
  ['通用套标码', 'CreateNomalTraceCodeBatch', { Type: 4, Level: '1:2:6' }, '通用码_L1_2_6'],
  [
    '产品追溯码',
    'CreateTraceCodeBatchFromProduct',
    { Type: 1, Level: '0', ProductNum: 1001 },
    '禾溪谷核桃桃酥',
  ],
  [
    '产品级别码',
    'CreateTraceCodeBatchFromProduct',
    { Type: 6, Level: '1', ProductNum: 1001 },
    '禾溪谷核桃桃酥_L1',
  ],
  [
    '产品大袋码',
    'CreateTraceCodeBatchFromProduct',
    { Type: 6, Level: '2', ProductNum: 1001 },
    '禾溪谷核桃桃酥_L2',
  ],
  [
    '产品小袋码',
    'CreateTraceCodeBatchFromProduct',
    { Type: 6, Level: '1', ProductNum: 1001 },
    '禾溪谷核桃桃酥_L1',
  ],
  [
    '预先关联码',
    'CreateTraceCodeBatchFromPreProduct',
    { Type: 3, ProductNum: 1001, ProductPackageID: 'G10013' },
    '禾溪谷核桃桃酥3级1箱:2盒:3袋(500g)',
  ],
])('%s sends what it needs, and proposes a name', async (title, operation, request, name) => {
  const { Type, Level } = orderableCodes[title]
  const order = { ...noOrder, ...product, ...size, ...asked, Type, Level: Level || '1:2:6' }
  await orderCodes(order)
  expect(Post).toHaveBeenLastCalledWith(`/api/TraceCode/${operation}`, { ...asked, ...request })
  expect(proposedName(order)).toMatch(/^\d{8}_/)
  expect(proposedName(order).slice(9)).toBe(`${name}_500`)
})

test.each([
  ['1:2:3:4', undefined],
  ['', '请输入级别关系'],
  ['12', '请输入有效的级别关系'],
  ['1：2', '请输入有效的级别关系'],
  ['1:a', '请输入有效的级别关系'],
  ['1:0', '请输入有效的级别关系'],
  ['2:3', '最大包装规格请填数字1 列如 1:2:6'],
  ['1:2:3:4:5', '暂不支持超过四级的关联数码生成'],
])('the relation "%s" is checked', (relation, problem) => {
  expect(relationProblem(relation)).toBe(problem)
})
