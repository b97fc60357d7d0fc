import { expect, test } from 'vitest'
import { changesOf } from './auditedRecord'

const bill = {
  facts: { 客户名称: '王秀英食品商行', 备注信息: '' },
  comparedValues: [
    ['', { 订单总额: '¥48' }],
    ['红枣糕', { 数量: '1箱', 备注信息: null }],
    ['红枣糕', { 数量: '2盒' }],
  ] as [string, Record<string, string | null | undefined>][],
}
const [total, carton, box] = bill.comparedValues

test.each([
  ['nothing', {}, []],
  [
    'what is empty in another way',
    { comparedValues: [total, ['红枣糕', { 数量: '1箱', 备注信息: '' }], box] },
    [],
  ],
  [
    'less than a card would show',
    { comparedValues: [total, ['红枣糕', { 数量: '1.0001箱', 备注信息: '' }], box] },
    ['红枣糕 数量：1箱、2盒 → 1.0001箱、2盒'],
  ],
  ['a line of the same name', { comparedValues: [total, carton] }, ['红枣糕 数量：1箱、2盒 → 1箱']],
  [
    'all lines, and the customer',
    {
      facts: { 客户名称: '粮店', 备注信息: '急' },
      comparedValues: [total, ['绿豆饼', { 数量: '400箱' }]],
    },
    ['客户名称：王秀英食品商行 → 粮店', '备注信息：无 → 急', '已删除 红枣糕', '新增 绿豆饼：400箱'],
  ],
] as [string, Partial<typeof bill>, string[]][])('changed: %s', (_, changes, texts) => {
  expect(changesOf(bill, { ...bill, ...changes })).toEqual(texts)
})
