import { expect, test } from 'vitest'
import { demoCodes } from '../company/goods'
import { packageOf } from '../company/products'
import { stock } from '../stock'
import { testServers } from '../testing/testServers'

const SHIP = '/api/Collect/SubmitProductOutFuzzyCollectTaskInfo'

test('two lines of a task can not take more from one stock than it holds', () => {
  const { world, on } = testServers()
  const post = on('A')
  const { ProductID, ProductPackageID } = packageOf(world, 1001, 2)
  const [first] = post('/api/Collect/CheckAndQueryWaitOutItems', {
    Code: demoCodes.boxes[0],
    ProductPackageID,
  })
  const boxes = first.SurplusCount * 2
  const ship = (TaskID: string, ...counts: number[]) =>
    post(SHIP, {
      TaskID,
      CreateTime: '',
      Saler: '',
      SalerID: 8002,
      Type: 0,
      IsCloudTask: 0,
      BatchCollect: false,
      ReallyCollectCount: 0,
      IsSyncDevice: 1,
      SyncDeviceID: 'A',
      Products: counts.map((CollectCount) => {
        const item = { StorageID: first.StorageID, OutCount: CollectCount / 2, OutRemark: '' }
        const OutItemJson = JSON.stringify([item])
        return { ProductID, ProductPackageID, CollectCount, OutItemJson, ShowCodes: false }
      }),
    })
  const left = () => stock(world).find(({ ID }) => ID === first.StorageID)?.SurplusCount
  expect(() => ship('t', boxes, 1)).toThrow('库存不足')
  expect(left()).toBe(boxes * 3)
  ship('t', boxes - 1, 1)
  expect(left()).toBe(0)
  expect(() => ship('t', 1)).toThrow('不能重复提交')
})

test('kilos leave a pallet of barrels exactly, although their share of it was rounded', () => {
  const { world, on } = testServers()
  const post = on('A')
  const kilo = packageOf(world, 1001, 1)
  kilo.PackageUnit = '公斤'
  Object.assign(packageOf(world, 1001, 2), { PackageUnit: '桶', ParentCount: 60.2 })
  const { ProductID, ProductPackageID } = kilo
  const wanted = { Code: demoCodes.boxes[0], ProductPackageID }
  const [{ StorageID }] = post('/api/Collect/CheckAndQueryWaitOutItems', wanted)
  const [line] = stock(world).filter(({ ID }) => ID === StorageID)
  line.SurplusCount = 1204
  // The stock is counted in pallets of two barrels.
  const OutItemJson = JSON.stringify([{ StorageID, OutCount: 0.035714, OutRemark: '' }])
  post(SHIP, {
    TaskID: 't',
    CreateTime: '',
    Saler: '',
    SalerID: 8002,
    Type: 0,
    IsCloudTask: 0,
    BatchCollect: false,
    ReallyCollectCount: 0,
    IsSyncDevice: 1,
    SyncDeviceID: 'A',
    Products: [{ ProductID, ProductPackageID, CollectCount: 4.3, OutItemJson, ShowCodes: false }],
  })
  expect(line.SurplusCount).toBe(1199.7)
})
