import { expect, test } from 'vitest'
import { demoCodes } from '../company/goods'
import { packageOf } from '../company/products'
import { stock } from '../stock'
import { testServers } from '../testing/testServers'

/** Ships a package of product 1001 from the stock that holds it. Each line has its count in both packages. */
function shipping(level: number) {
  const { world, on } = testServers()
  const post = on('A')
  const size = packageOf(world, 1001, level)
  const { ProductID, ProductPackageID } = size
  const wanted = { Code: demoCodes.boxes[0], ProductPackageID }
  const [{ StorageID }] = post('/api/Collect/CheckAndQueryWaitOutItems', wanted)
  const [line] = stock(world).filter(({ ID }) => ID === StorageID)
  const ship = (TaskID: string, ...counts: [CollectCount: number, OutCount: number][]) =>
    post('/api/Collect/SubmitProductOutFuzzyCollectTaskInfo', {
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
      Products: counts.map(([CollectCount, OutCount]) => {
        const OutItemJson = JSON.stringify([{ StorageID, OutCount, OutRemark: '' }])
        return { ProductID, ProductPackageID, CollectCount, OutItemJson, ShowCodes: false }
      }),
    })
  return { world, size, line, ship }
}

test('two lines of a task can not take more from one stock than it holds', () => {
  const { line, ship } = shipping(2)
  // A box has three bags. The stock is counted in cartons of two boxes.
  const boxes = line.SurplusCount / 3
  expect(() => ship('t', [boxes, boxes / 2], [1, 0.5])).toThrow('库存不足')
  expect(line.SurplusCount).toBe(boxes * 3)
  ship('t', [boxes - 1, (boxes - 1) / 2], [1, 0.5])
  expect(line.SurplusCount).toBe(0)
  expect(() => ship('t', [1, 0.5])).toThrow('不能重复提交')
})

test('kilos leave a pallet of barrels exactly, although their share of it was rounded', () => {
  const { world, size, line, ship } = shipping(1)
  size.PackageUnit = '公斤'
  Object.assign(packageOf(world, 1001, 2), { PackageUnit: '桶', ParentCount: 60.2 })
  line.SurplusCount = 1204
  // The stock is counted in pallets of two barrels.
  ship('t', [4.3, 0.035714])
  expect(line.SurplusCount).toBe(1199.7)
})
