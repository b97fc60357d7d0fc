import { expect, test } from 'vitest'
import type { Request } from '../../src/records'
import { CodeKind } from '../../src/records/codeBatches'
import { PlanStatus } from '../../src/records/produce'
import { CodeState } from '../../src/records/trace'
import { staff } from '../company/staff'
import { ledger } from '../scans/ledger'
import { stock } from '../stock'
import { testServers } from '../testing/testServers'
import { codeBatches } from './printed'

/** Adds cartons of five boxes of cookies, and prints and collects the codes of two of them. */
function largeCartons() {
  const { on, world } = testServers()
  const post = on('A')
  const [, box] = post('/api/Product/ProductPackages', { ProductID: 'P1001' })
  post('/api/Product/CreateProductPackage', {
    ...box,
    PackageLevel: '3级',
    PackageUnit: '大箱',
    ParentPackageID: box.ProductPackageID,
    ParentCount: 5,
  })
  const [size] = post('/api/Product/ProductPackages', { ProductID: 'P1001' }).slice(-1)
  const print = () => {
    post('/api/TraceCode/CreateTraceCodeBatchFromPreProduct', {
      Type: CodeKind.packedProduct,
      Name: '大箱',
      CodeCount: '2',
      ProductNum: 1001,
      ProductPackageID: size.ProductPackageID,
    })
    codeBatches(world)[0].orderedAt = 0
    return post('/api/TraceCode/QueryTraceCodeBatchs', {}).ArrayData[0]
  }
  const collect = (BatchID: number, BatchNo: string, PlanWeight: number) =>
    post('/api/produce/CreateProducePlanFromCodeBatch', {
      BatchID,
      warehouseID: 405,
      warehouseName: '',
      Plan: {
        ...size,
        ProductName: '',
        ProductPackageName: '',
        BatchID,
        BatchNo,
        CreateTime: '2026-01-05 08:00:00',
        PlanWeight,
        Remark: '',
        FactoryID: 1,
        FactoryName: '',
        PipelineID: 1,
        PipelineName: '',
        SyncDeviceID: 0,
        ProducePlanID: 0,
      },
    })
  const batch = print()
  collect(batch.ID, 'B1', 2)
  const { ArrayData } = post('/api/TraceCode/QueryTraceCodeItems', { BatchID: batch.ID })
  const left = () => stock(world).find(({ BatchNo }) => BatchNo === 'B1')?.SurplusCount
  return { post, world, print, collect, batch, codes: ArrayData, left }
}

test('two kinds of cartons on one level each count their own contents', () => {
  const { post, batch, codes, left } = largeCartons()
  expect([batch.Count, left()]).toEqual([42, 30])
  const [finished] = post('/api/produce/QueryProducePlans', {}).ArrayData
  expect(finished).toMatchObject({ BatchNo: 'B1', PlanStatus: PlanStatus.finished, PlanWeight: 2 })
  const plan = { ProductID: 'P1001', BatchNo: 'B1' } as Request<'/api/produce/CreateProducePlan'>
  post('/api/produce/CreateProducePlan', plan)
  expect(post('/api/produce/QueryProducePlans', {}).ArrayData[0].BatchNo).toBe('B1-2')
  const [{ Code, PackageLevel, PackageRatio, Status }] = codes
  expect([PackageLevel, PackageRatio, Status]).toEqual(['3级', '1大箱:5盒:3袋', 1])

  const line = { ProductID: 'P1001', CollectCount: 1, Codes: [{ Code }] }
  const task = {
    TaskID: 'T1',
    Type: 0,
    CreateTime: '',
    Saler: '甲',
    SalerID: 8001,
    Products: [line],
  }
  const device = { IsSyncDevice: 1, SyncDeviceID: 'A', IsFromCode: 1, IsCloudTask: 0 } as const
  const checked = post('/api/Collect/CheckProductSaleOutCollectTaskInfo', { ...task, ...device })
  expect(checked.Items).toMatchObject([{ PackageUnit: '大箱', SaleCount: 1 }])
  post('/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver', { ...checked, ...device })
  expect(left()).toBe(15)
})

test('a label that replaces another leaves the rest of its order to be collected', () => {
  const { post, world, print, collect, codes } = largeCartons()
  const { ID } = print()
  const [[NewCode, { inside }]] = codeBatches(world)[0].codes
  post('/api/TraceCode/PacakgeReplace', { OldCode: codes[0].Code, NewCode })
  expect(ledger(world)).toMatchObject({
    [NewCode]: { Status: CodeState.collected, BatchNo: 'B1' },
    [inside[0]]: { Status: CodeState.broken, PCode: '' },
  })
  expect(post('/api/TraceCode/BatchMaxCodeCount', { BatchID: ID })).toBe(1)
  expect(() => collect(ID, 'B1', 2)).toThrow('只有1大箱')
  collect(ID, 'B1', 1)
})

test("batches of codes in use can't be deleted, and disabled ones can't be planned with", () => {
  const { post, world, batch, codes } = largeCartons()
  const { ID: BatchID } = batch
  expect(() => post('/api/TraceCode/DelCodeBatch', { BatchID })).toThrow('没有删除码包的权限')
  staff(world)[0].IsGod = 1
  expect(() => post('/api/TraceCode/DelCodeBatch', { BatchID })).toThrow('已使用')
  post('/api/TraceCode/BatchStartStopChange', { BatchID, Change: -1 })
  post('/api/TraceCode/BatchStartStopChange', { BatchID, Change: -1 })
  const [shown] = post('/api/TraceCode/QueryTraceCodeBatchs', {}).ArrayData
  expect(shown.Status).toBe(-7)
  const [{ Code }] = codes
  expect(post('/api/TraceCode/QueryCodeInfo', { Code })?.Code?.Status).toBe(-8)
  expect(() => post('/api/TraceCode/BatchMaxCodeCount', { BatchID })).toThrow('已禁用')
})
