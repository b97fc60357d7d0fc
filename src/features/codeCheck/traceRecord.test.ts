import { expect, test } from 'vitest'
import type { TracedBatch } from '@/records/trace'
import { type TracedCode, traceFinding } from './traceRecord'

test.each([
  ['{"执行标准":"GB/T 20977"}', [['执行标准', 'GB/T 20977']]],
  ['{"ProductID":"P1"}', []],
  ['加急生产', []],
])('a batch with the text %s has %j noted', (ProductInfo, noted) => {
  const info = { Code: { Code: '1' }, Produce: { ProductInfo } as TracedBatch } as TracedCode
  const batch = traceFinding(info).sections.find(({ title }) => title === '批次生产信息')
  expect(Object.entries(batch?.facts ?? {}).slice(8)).toEqual(noted)
})
