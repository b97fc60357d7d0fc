import { expect, test } from 'vitest'
import type { FinishedStep, StepName, Verification } from '../../src/records/produce'
import type { DeductionModel } from '../../src/records/stock'
import { isInStock, stockWhere } from '../stock'
import { testServers } from '../testing/testServers'

const flour = 'M2001'
const cookies = 'P1001'

/** Creates a plan for 20 cartons of 3 kg, with none of its steps done. */
function newPlan() {
  const { world, on } = testServers()
  const post = on('A')
  const sizes = post('/api/Product/ProductPackages', { ProductID: cookies })
  const [carton] = sizes.slice(-1)
  const create = (sent: object = {}) => {
    post('/api/produce/CreateProducePlan', {
      ...carton,
      ProductName: '核桃桃酥',
      BatchNo: '20200105',
      CreateTime: '2020-01-05',
      PlanWeight: 20,
      PlanType: 0,
      ...sent,
    })
    return post('/api/produce/QueryProducePlans', {}).ArrayData[0]
  }
  const plan = create()
  const { ProducePlanID } = plan
  const step = (StepName: StepName) => ({ ProducePlanID, StepName, StepIndex: 0, Remark: '' })
  const left = () =>
    stockWhere(world, { ItemID: flour })
      .filter(isInStock)
      .map(({ SurplusCount }) => SurplusCount)
  const batches = stockWhere(world, { ItemID: flour }).slice(1, 3)

  /** Picks only flour: 1.1 bags of one batch and 1.3 of another. */
  function pick(DeductionModel: DeductionModel = 'Config', PickingCount = 2.4) {
    const shares = [1.1, 1.3].map((OutCount, index) => ({ ID: batches[index].ID, OutCount }))
    const lines = post('/api/produce/CheckPicking', { ProducePlanID }).map((line) => ({
      ...line,
      ProducePlanID,
      DeductionModel,
      RecommendAcount: line.PickingCount,
      PickingCount: line.ItemID === flour ? PickingCount : 0,
      OutItemJson: line.ItemID === flour ? JSON.stringify(shares) : '',
    }))
    post('/api/produce/ProducePlanPicking', lines)
  }

  function feed(StepCount: number, Count: number) {
    const [{ StepID }] = post('/api/Produce/QueryProduceFormulaSteps', { ProductID: cookies })
    const items = post('/api/produce/QueryProduceStepFormula', {
      ProducePlanID,
      FormulaStepID: StepID,
    })
    const line = { ProducePlanID, PipelineID: '701', PipelineName: '桃酥一线', FormulaRemark: '' }
    const Items = items
      .filter(({ ItemID }) => ItemID === flour)
      .map((item) => ({ ...item, ...line, StepCount }))
    post('/api/produce/BatchSaveProducePlanFormulas', { Count, Items })
  }
  return { post, plan, create, step, left, batches, pick, feed }
}

const verified: Omit<Verification, keyof FinishedStep> = {
  OutRecordType: 'Input',
  // 115 bags, six to a carton, typed by their weight.
  PlanRealOutPut: 19.17,
  Warehouse: '成品常温库',
  WarehouseID: 405,
  RetentionCount: 1,
  RetentionUnit: 'kg',
  RetentionExpireMonth: 6,
  RetentionWarehouse: '留样室',
  RetentionWarehouseID: 407,
  GiveBackModel: 'Config',
  JsonContent: '[]',
}

test('a plan asks for what its recipe, its steps and its packages take', () => {
  const { post, plan } = newPlan()
  const lines = post('/api/produce/CheckPicking', plan)
  expect(lines.map(({ ItemName, PickingCount, Unit }) => ItemName + PickingCount + Unit)).toEqual([
    '低筋小麦粉1.2袋',
    '白砂糖0.24袋',
    '核桃仁0.6箱',
    '一级饮用水12升',
    '无盐黄油1.2块',
    '五层瓦楞纸箱20只',
    '食品级铝箔自立袋120只',
  ])
})

test('materials of a plan are used, given back or written off', () => {
  const { post, plan, step, left, batches, pick, feed } = newPlan()
  const before = left()
  pick()
  expect(() => pick()).toThrow('【领料】已完成')
  expect(() => post('/api/Produce/DelProducePlan', plan)).toThrow('已领料')
  expect(() => feed(0.7, 4)).toThrow('【低筋小麦粉】')
  feed(0.7, 3)
  expect(() => post('/api/Produce/AbolitionPlan', plan)).toThrow('未投料')
  expect(() =>
    post('/api/Produce/SavePlanPackage', { ...step('包装'), JsonContent: '[]' }),
  ).toThrow('请先完成【生产】')
  post('/api/Produce/SavePlanProduceOverStep', step('生产'))
  post('/api/Produce/SavePlanPackage', { ...step('包装'), JsonContent: '[]' })
  post('/api/produce/SaveProduceDetection', {
    ...step('质检'),
    DetectionID: 0,
    FactoryReportNo: 'ZJ1',
    FactoryReportDate: '2020-01-05',
    FactoryReportResult: '合格',
    FactoryReportDocs: 'a',
    ThirdPartyReportNo: '',
    ThirdPartyName: '',
    ThirdPartyReportDate: '0001-01-01',
    ThirdPartyReportResult: '',
    ThirdPartyReportDocs: '',
  })

  const verify = (GiveBackCount: number, OutCount = GiveBackCount) => {
    const GBJson = JSON.stringify([{ ID: batches[1].ID, OutCount }])
    const JsonContent = JSON.stringify([{ ItemID: flour, GiveBackCount, GBJson }])
    post('/api/produce/SavePlanCheck', { ...step('核验入库'), ...verified, JsonContent })
  }
  expect(() => verify(0.4)).toThrow('归还数量无效')
  expect(() => verify(0.3, 0.2)).toThrow('不一致')
  verify(0.2)
  expect(() => verify(0.2)).toThrow('已完成')
  const taken = [0, 1.1, 1.1, 0]
  expect(left()).toEqual(before.map((count, index) => count - taken[index]))
  expect(post('/api/produce/QueryProducePlanPickings', plan).ArrayData).toMatchObject([
    { PickingCount: 2.4, PutCount: 2.1, GiveBackCount: 0.2, LossCount: 0.1 },
  ])
  expect(
    post('/api/Product/QueryProductStorages', { Keyword: '20200105' }).ArrayData,
  ).toMatchObject([
    { StorageCount: 115 / 6, SurplusCount: 115 / 6, Warehouse: '成品常温库', Source: '生产入库' },
  ])
  expect(post('/api/produce/QueryProductSamples', {}).ArrayData[0]).toMatchObject({
    ProduceBatchNo: '20200105',
    RetentionExpireDate: '2020-07-05 00:00:00',
  })
})

test('an abolished plan returns everything, and leaves the progress list and the inspectors’ book', () => {
  const { post, plan, left, pick } = newPlan()
  const gone = () => post('/api/Produce/QueryProducePlanPickingLogs', { Type: '' }).TotalCount
  const [before, goneBefore] = [left(), gone()]
  pick('CreateTime')
  const listed = () =>
    post('/api/produce/QueryProducePlanActions', { ProductPlanID: plan.ProducePlanID })
  expect(listed().TotalCount).toBe(1)
  expect(gone()).toBeGreaterThan(goneBefore)
  post('/api/Produce/AbolitionPlan', plan)
  expect(left()).toEqual(before)
  expect(gone()).toBe(goneBefore)
  expect(listed().TotalCount).toBe(0)
})

test('a plan without a recipe has no materials to pick, but can still start', () => {
  const { post, create, step } = newPlan()
  post('/api/product/ModifyProduct', { ProductID: cookies, WorkmanshipID: '' })
  const { ProducePlanID } = create({ ProductPackageID: 'unknown' })
  expect(post('/api/produce/CheckPicking', { ProducePlanID })).toEqual([])
  post('/api/Produce/SavePlanProduceOverStep', { ...step('生产'), ProducePlanID })
  expect(
    post('/api/produce/QueryProducePlanActions', { IsPickinged: 1, ProductPlanID: ProducePlanID })
      .ArrayData,
  ).toMatchObject([{ PlanStatus: 2 }])
})

test("a batch prefix isn't added to a number that has it", () => {
  const { post, create, plan } = newPlan()
  post('/api/product/ModifyProduct', { ProductID: cookies, BatchPrefix: 'TS' })
  const { ProducePlanID } = create()
  post('/api/produce/ModifyProducePlan', { ProducePlanID, BatchNo: 'TS20200105', Remark: '加急' })
  expect(post('/api/produce/QuerySingleProducePlan', { ProducePlanID })).toMatchObject({
    BatchNo: 'TS20200105',
    Remark: '加急',
    PlanWeight: 20,
  })
  expect(plan.BatchNo).toBe('20200105')
})

test('a product without a prefix leaves the batch number alone, even after it was edited', () => {
  const { post, create } = newPlan()
  post('/api/product/ModifyProduct', { ProductID: cookies, BatchPrefix: null as never })
  expect(create().BatchNo).toBe('20200105-2')
})

test('plans of the same day get different batch numbers', () => {
  const { create } = newPlan()
  expect([create().BatchNo, create().BatchNo]).toEqual(['20200105-2', '20200105-3'])
})
