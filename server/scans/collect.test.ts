import { expect, test } from 'vitest'
import type { InCollectSubmission, ProduceTask } from '../../src/records/collect'
import { PlanStatus } from '../../src/records/produce'
import { staff } from '../company/staff'
import { stock } from '../stock'
import { testServers } from '../testing/testServers'
import { ledger } from './ledger'

test('a plan is kept for the device that has marked it', () => {
  const { on } = testServers()
  const [first, second] = [on('A'), on('B')]
  const plans = () => second('/api/Collect/QueryProduceTasks', { DeviceID: 'B' }).ArrayData
  const [{ PlanID }] = plans()
  first('/api/collect/TaskMarkSync', { PlanID, DeviceID: 'A' })
  first('/api/collect/TaskMarkSync', { PlanID, DeviceID: 'A' })
  expect(plans().map((plan) => plan.PlanID)).not.toContain(PlanID)
  expect(() => second('/api/collect/TaskMarkSync', { PlanID, DeviceID: 'B' })).toThrow('其他设备')
  expect(() => second('/api/collect/TaskCancleMarkSync', { PlanID })).toThrow('其他设备')

  first('/api/collect/TaskCancleMarkSync', { PlanID })
  second('/api/collect/TaskMarkSync', { PlanID, DeviceID: 'B' })
  first('/api/collect/TaskCancleMarkSync', { PlanID, DeviceID: 'B' })
  expect(plans()[0].PlanID).toBe(PlanID)
})

const submission = (
  plan: ProduceTask,
  Codes: InCollectSubmission['Codes'],
): InCollectSubmission => ({
  TaskID: plan.PlanID,
  PlanCreateTime: plan.CreateTime,
  BatchNo: plan.BatchNo,
  ProductNum: plan.ProductNum,
  ProductPackageID: plan.ProductPackageID,
  FactoryID: plan.FactoryID,
  PipelineID: plan.PipelineID,
  PipelineOut: 3,
  WarehouseID: plan.WarehouseID,
  PlanRealOutPut: 3,
  PlanOutPut: 1,
  CodeType: '单标签码',
  IsCloudTask: 1,
  PlanID: plan.PlanID,
  IsSyncDevice: 1,
  SyncDeviceID: 'A',
  Codes,
})

test('the ledger knows where each submitted code is, and takes no code twice', () => {
  const { world, on } = testServers()
  const post = on('A')
  const [plan, next] = post('/api/Collect/QueryProduceTasks', {}).ArrayData
  const submit = (task: InCollectSubmission) =>
    post('/api/Collect/SubmitProductInCollectTaskInfo', task)
  const bag = { Code: 'bag', PCode: 'box', Stack: 'p1' }
  const box = { Code: 'box', PCode: 'carton', Stack: 'p1', Nodes: [bag] }
  submit(submission(plan, [{ Code: 'carton', PCode: '', Stack: 'p1', Nodes: [box] }]))

  const common = { ProductNum: 1001, Stack: 'p1', BatchNo: plan.BatchNo, TaskID: plan.PlanID }
  expect(ledger(world)).toMatchObject({
    carton: { ...common, Level: 3, PCode: '' },
    box: { ...common, Level: 2, PCode: 'carton' },
    bag: { ...common, Level: 1, PCode: 'box' },
  })
  expect(post('/api/Collect/QueryProduceTasks', {}).ArrayData[0]).toEqual(next)

  expect(() => submit(submission(next, [{ Code: 'new' }, { Code: 'box' }]))).toThrow('box')
  expect(() => submit(submission(next, [{ Code: 'new' }, { Code: 'new' }]))).toThrow('new')
  expect(ledger(world).new).toBeUndefined()
  submit(submission(next, [{ Code: 'new' }]))
  expect(ledger(world).new).toMatchObject({ Level: 3, Stack: '' })
  const read = { ProducePlanID: next.PlanID }
  expect(post('/api/produce/QuerySingleProducePlan', read).PlanStatus).toBe(PlanStatus.producing)
})

test('a task that is submitted again replaces its first submission, until its goods have moved', () => {
  const { world, on } = testServers()
  const post = on('A')
  const [plan] = post('/api/Collect/QueryProduceTasks', {}).ArrayData
  const submit = (...codes: string[]) =>
    post(
      '/api/Collect/SubmitProductInCollectTaskInfo',
      submission(
        plan,
        codes.map((Code) => ({ Code })),
      ),
    )
  const left = () => stock(world).find(({ BillNo }) => BillNo === plan.PlanID)?.SurplusCount
  submit('one', 'other')
  submit('other', 'one')
  expect(() => submit('one')).toThrow('one 已入库')
  expect(left()).toBe(12)
  expect(ledger(world)).toMatchObject({ one: {}, other: {} })

  const checked = post('/api/Collect/CheckProductStorageCodes', { Codes: [{ Code: 'one' }] })
  post('/api/Collect/SubmitProductStorageScanTransfer', {
    CodesCheckResult: checked,
    WarehouseID: 415,
  })
  expect(() => submit('one', 'other')).toThrow('one 已入库')
  expect(left()).toBe(6)
  // Only the original stock line is listed as output. After the transfer, nothing is left there to correct.
  const outputs = post('/api/Product/QueryProductStorages', { Keyword: plan.BatchNo }).ArrayData
  expect(outputs).toMatchObject([{ StorageCount: 2, SurplusCount: 1 }])
})

test('materials picked after the first codes are traced to the goods until the plan is verified', () => {
  const { on } = testServers()
  const post = on('A')
  const tasks = post('/api/Collect/QueryProduceTasks', {}).ArrayData
  const [plan] = tasks.filter(({ ProductID }) => ProductID === 'P1003')
  const unpicked = tasks[1]
  const collect = (task: ProduceTask) =>
    post('/api/Collect/SubmitProductInCollectTaskInfo', submission(task, [{ Code: task.PlanID }]))
  const progress = ({ PlanID: ProductPlanID }: ProduceTask) =>
    post('/api/produce/QueryProducePlanActions', { IsPickinged: 1, ProductPlanID }).ArrayData[0]
  const openSteps = (task: ProduceTask) =>
    progress(task).PlanSteps.flatMap(({ StepName, Status }) => (Status ? [] : StepName))
  const pick = ({ PlanID: ProducePlanID }: ProduceTask) => {
    const taken = { ProducePlanID, DeductionModel: 'CreateTime', OutItemJson: '' } as const
    const lines = post('/api/produce/CheckPicking', { ProducePlanID })
    post(
      '/api/produce/ProducePlanPicking',
      lines.map((line) => ({ ...line, ...taken, RecommendAcount: line.PickingCount })),
    )
  }
  const verify = ({ PlanID: ProducePlanID }: ProduceTask) =>
    post('/api/produce/SavePlanCheck', {
      ...{ ProducePlanID, StepName: '核验入库', StepIndex: 7, Remark: '', OutRecordType: 'Submit' },
      ...{ PlanRealOutPut: 1, Warehouse: '', WarehouseID: 405, GiveBackModel: '' },
      ...{ RetentionCount: 1, RetentionUnit: 'kg', RetentionExpireMonth: 6 },
      ...{ RetentionWarehouse: '留样室', RetentionWarehouseID: 407, JsonContent: '[]' },
    })

  collect(plan)
  expect(openSteps(plan)).toEqual(['领料', '生产', '包装', '质检', '核验入库'])
  pick(plan)
  expect(openSteps(plan)).not.toContain('领料')
  expect(progress(plan).PlanStatus).toBe(PlanStatus.producing)
  const [flour] = post('/api/storage/StoragePurchaseItemByItemID', { ItemID: 'M2001' })
  expect(post('/api/TraceCode/ProductMaterialTrace', plan)).toContainEqual(
    expect.objectContaining({ ItemName: '低筋小麦粉', BatchNo: flour.BatchNo }),
  )

  collect(unpicked)
  verify(unpicked)
  expect(() => pick(unpicked)).toThrow('已核验入库')
})

test('two devices can collect parts of a plan, and each part is booked once', () => {
  const { world, on } = testServers()
  const offered = () => on('B')('/api/Collect/QueryProduceTasks', { DeviceID: 'B' }).ArrayData
  const plan = offered().find(({ CollectCount }) => Number(CollectCount) === 2) as ProduceTask
  const submit = (device: string, Code: string) =>
    on(device)('/api/Collect/SubmitProductInCollectTaskInfo', {
      ...submission(plan, [{ Code }]),
      SyncDeviceID: device,
    })
  const brought = () => stock(world).find(({ BillNo }) => BillNo === plan.PlanID)?.MadeOrBoughtCount
  on('A')('/api/collect/TaskMarkSync', { PlanID: plan.PlanID, DeviceID: 'A' })
  submit('A', 'first')
  const half = brought() ?? 0
  expect(offered()).toContainEqual(expect.objectContaining({ PlanID: plan.PlanID }))
  expect(() => submit('B', 'first')).toThrow('已入库')
  submit('B', 'second')
  submit('A', 'first')
  expect(brought()).toBe(2 * half)
  expect(offered().map(({ PlanID }) => PlanID)).not.toContain(plan.PlanID)
})

test('codes that the next shift collects on the same device are added', () => {
  const { world, on } = testServers()
  const [plan] = on('A')('/api/Collect/QueryProduceTasks', {}).ArrayData
  const submitAs =
    (member = staff(world)[0]) =>
    (...codes: string[]) => {
      const Codes = codes.map((Code) => ({ Code }))
      on('A', member)('/api/Collect/SubmitProductInCollectTaskInfo', submission(plan, Codes))
      return stock(world).find(({ BillNo }) => BillNo === plan.PlanID)?.SurplusCount
    }
  const submit = submitAs()
  const one = Number(submit('day'))
  expect(submit('night')).toBe(2 * one)
  expect(submit('night')).toBe(2 * one)

  const submitToo = submitAs(staff(world)[1])
  expect(() => submitToo('night', 'new')).toThrow('night 已入库')
  expect(submitToo('new')).toBe(3 * one)
  expect(ledger(world)).toMatchObject({ day: {}, night: {}, new: {} })
})

test('each shift books its goods into its own warehouse, and keeps earlier corrections', () => {
  const { world, on } = testServers()
  const post = on('A')
  const [plan] = post('/api/Collect/QueryProduceTasks', {}).ArrayData
  const submit = (WarehouseID: number, ...codes: string[]) =>
    post('/api/Collect/SubmitProductInCollectTaskInfo', {
      ...submission(
        plan,
        codes.map((Code) => ({ Code })),
      ),
      WarehouseID,
    })
  const lines = () => stock(world).filter(({ BillNo }) => BillNo === plan.PlanID)
  submit(405, 'one', 'two', 'three')
  const [{ ID: StorageID, SurplusCount }] = lines()
  const size = SurplusCount / 3
  post('/api/Product/ModifyProductStorageRellayOut', { StorageID, ReallyOutCount: 2 })

  expect(() => submit(405, 'one', 'four')).toThrow('one 已入库')
  submit(415, 'four')
  submit(405, 'five')
  expect(lines()).toMatchObject([
    { WarehouseID: 405, SurplusCount: 3 * size },
    { WarehouseID: 415, SurplusCount: size },
  ])
  const read = { ProducePlanID: plan.PlanID }
  expect(post('/api/produce/QuerySingleProducePlan', read).PlanRealOutPut).toBe(4)
})
