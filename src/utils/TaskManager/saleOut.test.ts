import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { SaleOutResult } from '@/records/saleOut'
import { SqlHelper, sql } from '../device/SqlHelper'
import { Post } from '../servers/request'
import { CheckSaleOutTask, type SaleOutTask, shipment } from './saleOut'
import { submitGoods } from './submitGoods'

vi.mock('@/platform/database')
vi.mock('../device/FileLogger')
vi.mock('../servers/request', async (original) => ({
  ...(await original<typeof import('../servers/request')>()),
  Post: vi.fn(),
}))

beforeAll(() => SqlHelper.Init('1_1'))
beforeEach(() => void vi.mocked(Post).mockReset())

const bill = { CreateTime: '2026-03-02', Saler: '江夏商行', SalerID: 8 }
const checked = {
  BillTime: '2026-03-02 10:00:00',
  Saler: '江夏商行',
  SalerID: 8,
  Items: [
    { Brand: '禾溪谷', Name: '桃酥', ProductPackageName: '1级', PackageUnit: '袋', SaleCount: 2 },
  ],
  DelaySaleCodes: [],
} as unknown as SaleOutResult

const ship = (result: SaleOutResult) => submitGoods(shipment, result.TaskID, (book) => book(result))

const rows = (name: 'OutCollectTask' | 'DelaySaleCode') =>
  SqlHelper.QuerySql(
    name === 'OutCollectTask'
      ? sql`SELECT TaskID, Status, ProductsJson FROM OutCollectTask ORDER BY TaskID`
      : sql`SELECT TaskID, Status, DelaySaleCodes FROM DelaySaleCode ORDER BY TaskID`,
  )

test("a check sends each line with its own codes, and doesn't change the task", async () => {
  await SqlHelper.CreateTableByTpl('CodeTable', 'Codes_CPXS20261')
  await SqlHelper.InsertBatch('Codes_CPXS20261', [
    { Code: 'a', Stack: '1', ProductNum: 1001, ProductPackageID: 'G1' },
    { Code: 'b', Stack: '0', ProductNum: 1001, ProductPackageID: 'G2' },
    { Code: 'c', Stack: '0', ProductNum: 1009, ProductPackageID: 'G1' },
    { Code: 'd', Stack: '0', ProductNum: 1001, ProductPackageID: 'G1' },
  ])
  const line = { ProductID: 'P', ProductNum: 1001, CollectCount: 10 }
  const task: SaleOutTask = {
    ...bill,
    TaskID: 'CPXS.2026-1',
    Status: 0,
    Type: 1,
    Products: [
      { ...line, ProductPackageID: 'G1', SaleCount: 10 },
      { ...line, ProductPackageID: 'G2', SaleCount: 1 },
      // The same goods again, at another price.
      { ...line, ProductPackageID: 'G1', SaleCount: 1 },
    ],
  }
  const before = structuredClone(task)

  const batches = [{ BatchNo: '20260101', OutCount: 2 }]
  const Items = [{ Name: '桃酥', OutItemJson: JSON.stringify(batches) }]
  vi.mocked(Post).mockResolvedValueOnce({ Items })
  expect(await CheckSaleOutTask(task)).toMatchObject({ Type: 1, Items: [{ OutItems: batches }] })
  expect(task).toEqual(before)
  const [, request] = vi.mocked(Post).mock.calls[0]
  expect(request).toMatchObject({
    IsFromCode: 1,
    IsCloudTask: 1,
    Products: [
      { CollectCount: 1, Codes: [{ Code: 'a', Stack: '1' }] },
      { CollectCount: 1, Codes: [{ Code: 'b', Stack: '0' }] },
      { CollectCount: 1, Codes: [{ Code: 'd', Stack: '0' }] },
    ],
  })
})

test('each submission stores its held codes in a new row, whatever the servers answer', async () => {
  const DelaySaleCodes = [{ Code: 'x', Msg: '批次锁定' }]
  const held = JSON.stringify(DelaySaleCodes)
  await SqlHelper.InsertSingle('OutCollectTask', {
    ...bill,
    TaskID: 't1',
    Status: 0,
    ProductsJson: '[]',
  })
  vi.mocked(Post).mockResolvedValue(77)
  await ship({ ...checked, TaskID: 't1', Type: 0, DelaySaleCodes })
  expect(await rows('OutCollectTask')).toEqual([{ TaskID: 't1', Status: 1, ProductsJson: '[]' }])
  const [first, ...none] = await rows('DelaySaleCode')
  expect(first).toEqual({ TaskID: 't1_77', Status: 0, DelaySaleCodes: held })
  expect(none).toEqual([])

  const TaskID = String(first.TaskID)
  expect(await ship({ ...checked, TaskID, Type: -1, DelaySaleCodes })).toBe(true)
  const sentAgain = (await rows('OutCollectTask')).find((row) => row.TaskID === `${TaskID}6`)
  expect(sentAgain?.Status).toBe(1)
  expect(JSON.parse(String(sentAgain?.ProductsJson))).toEqual([
    {
      ProductBrand: '禾溪谷',
      ProductName: '桃酥',
      ProductPackage: '1级',
      PackageUnit: '袋',
      CollectCount: 2,
    },
  ])
  const waiting = (await rows('DelaySaleCode')).filter(({ Status }) => Status === 0)
  expect(waiting).toEqual([
    { TaskID: expect.stringMatching(/^t1_\w+$/), Status: 0, DelaySaleCodes: held },
  ])
  expect(waiting[0].TaskID).not.toBe(TaskID)
})
