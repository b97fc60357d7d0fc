import { expect, test } from 'vitest'
import type { Path } from '@/records'
import { copy } from '../forms/copy'
import { asReceived, emptyTexts, jsonToSend, withoutNulls } from './replies'

const noRows = { ArrayData: [], TotalCount: 0, CurrentPageSize: 0, CurrentPageNum: 0 }
const page = (row: object) => ({ ArrayData: [row] })

test.each<[string, Path, unknown, unknown]>([
  ['a list', '/api/report/ProducePlans', null, []],
  ['a page', '/api/Product/Products', null, noRows],
  ['a page without its total', '/api/Product/Products', { ArrayData: null }, noRows],
  [
    'what a row holds, unless it may be null',
    '/api/store/SearchStoreStaffs',
    page({ StaffID: null, StaffName: null, Account: null }),
    page({ StaffID: 0, StaffName: '', StaffNo: '', Account: null, Orgs: null }),
  ],
  [
    'a row of two types',
    '/api/Bill/QueryProductStorageCheckBillsIncludeItems',
    page({ Creater: null, Items: null }),
    page({ Creater: '', Items: [], BillNo: '' }),
  ],
  [
    'a list in a row, and what it holds',
    '/api/store/StaffMenuActions',
    [{ BannerSubMenus: null }, { BannerSubMenus: [{ Actions: null }] }],
    [{ BannerSubMenus: undefined }, { BannerSubMenus: [{ Actions: [] }] }],
  ],
  ['a map', '/api/Store/StoreSettingObjByKeys', { Open: null }, { Open: '' }],
  [
    'figures',
    '/api/report/AppHomeStatistics',
    { AssetInfo: { TotalAmount: null }, SaleProductWeightTop: null },
    { AssetInfo: { TotalAmount: 0 }, SaleProductWeightTop: undefined },
  ],
  ['what a company shows', '/api/store/StoreInfo', {}, { AttrInfo: { LogoUrl: '' } }],
  ['a record that is not there', '/api/store/StoreInfo', null, null],
  [
    'parts of a record',
    '/api/TraceCode/QueryCodeInfo',
    { Code: { PCode: null }, Produce: null, SubCodes: null },
    { Code: { PCode: '', Stack: '' }, Produce: undefined, SubCodes: undefined },
  ],
  ['a bill that is not there', '/api/bill/ProductSaleBillAndItems', {}, { BillInfo: null }],
  ['a reply of no known type', '/api/Customer/ReadStoreNotic', null, null],
])('null and absent are read as the type says: %s', async (_, path, reply, expected) => {
  const read = await withoutNulls(path, structuredClone(reply))
  if (expected === null) expect(read).toBeNull()
  else expect(read).toMatchObject(expected as object)
})

test('optional fields that are missing stay missing', async () => {
  expect(await withoutNulls('/api/TraceCode/QueryCodeInfo', {})).toEqual({})
})

const sent = async (path: Path, data: unknown) => JSON.parse(await jsonToSend(path, data))

test("a stored record is sent back as it came, except for the user's changes", async () => {
  const line = {
    PipelineID: 7,
    PipelineName: '一线',
    CreateTime: '2026-12-24T18:44:05.12',
    CheckTime: null,
    Remark: null,
    Manager: null,
    Colour: '蓝',
  }
  const { ArrayData } = await withoutNulls('/api/produce/QueryPipelines', page({ ...line }))
  const { PipelineID, ...fields } = copy(ArrayData[0])
  expect(fields.CreateTime).toBe('2026-12-24 18:44:05')
  Object.assign(fields, { Manager: '王芳', Manufacturer: '', isChosen: true })
  expect(await sent('/api/produce/ModifyPipeline', { PipelineID, ...fields })).toEqual({
    ...line,
    Manager: '王芳',
  })
})

test('the result of a check is sent back whole, without fields added by the screen', async () => {
  const goods = { ProductID: 'P1', StorageID: 7, Name: '豆干', OutItemJson: '[{"StorageID":7}]' }
  const found = { TaskID: 'T1', DemandBillNo: 'D1', Items: [goods], DelaySaleCodes: [] }
  const path = '/api/Collect/CheckProductSaleOutCollectTaskInfo'
  const result = await withoutNulls(path, structuredClone(found))
  const Items = result.Items.map((item) => ({ ...item, isOpen: true }))
  const submission = { ...result, Items, IsFromCode: 1 }
  expect(
    await sent('/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver', submission),
  ).toEqual({ ...found, IsFromCode: 1 })
})

test('records inside a whole record are sent back whole, too', async () => {
  const group = {
    WarehouseID: 3,
    Objs: 1,
    StorageItemCheckCodeObjs: [{ StorageID: 7, CodeIDs: [1] }],
  }
  const groups = await withoutNulls('/api/Collect/CheckStorageItemCodes', [structuredClone(group)])
  expect(
    await sent('/api/Collect/SubmitStorageItemScanCheck', { CheckCodeResult: copy(groups) }),
  ).toEqual({ CheckCodeResult: [group] })

  const Bill = { BillNo: 'TS1', Colour: '蓝' }
  const stored = await withoutNulls('/api/bill/QueryProductStorageRevokeApplyBillInfo', { Bill })
  const Items = [{ ProductID: 'P1', isChosen: true }]
  const edited = { ...stored.Bill, Items }
  expect(await sent('/api/bill/EditProductStorageRevokeApplyBill', edited)).toEqual({
    BillNo: 'TS1',
    Colour: '蓝',
    Items: [{ ProductID: 'P1' }],
  })
})

test('a whole record keeps its original values even if it is stored in between', async () => {
  const came = { ID: 1, PickingTime: '2026-03-02T08:00:00', Level2Unit: null, ItemBrand: null }
  const { ArrayData } = await withoutNulls(
    '/api/produce/QueryProducePlanPickings',
    page({ ...came }),
  )
  const [picking] = copy(ArrayData)
  expect(picking).toMatchObject({ PickingTime: '2026-03-02 08:00:00', ItemBrand: '' })
  expect(JSON.parse(JSON.stringify(asReceived(picking)))).toEqual(came)
})

test('a new record takes over no more of another than its operation names', async () => {
  const material = { ID: 7, StoreID: 1, ItemID: 'M1', Level2To1Count: null, Weight: 25 }
  const { ArrayData } = await withoutNulls('/api/Storage/StorageItems', page({ ...material }))
  const Items = [{ ...ArrayData[0], PurchaseCount: 3 }]
  expect(await sent('/api/bill/CreatePurchaseBill', { Items, terms: {} })).toEqual({
    Items: [{ ItemID: 'M1', Level2To1Count: null, Weight: 25, PurchaseCount: 3 }],
  })
})

test('requests contain required fields even if the user has chosen nothing', async () => {
  expect(await emptyTexts('/api/Bill/StoragePurchaseBillsIncludeItems')).toEqual({
    BillSTime: '',
    BillETime: '',
    Status: '',
  })
  expect(await emptyTexts('/api/Bill/StoragePurchaseBills')).toEqual({})
})
