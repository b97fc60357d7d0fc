import { expect, test } from 'vitest'
import type { Path } from '@/records'
import { copy } from './copy'
import { jsonToSend, withoutNulls } from './replies'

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
  if (reply) expect(JSON.parse(jsonToSend(read))).toEqual(reply)
})

test('what may be left out of a record stays out', async () => {
  expect(await withoutNulls('/api/TraceCode/QueryCodeInfo', {})).toEqual({})
})

test('what was not changed goes back as it came, also from a form', async () => {
  const line = { PipelineID: 7, PipelineName: '一线', CheckTime: null, Remark: null, Manager: null }
  const { ArrayData } = await withoutNulls('/api/produce/QueryPipelines', page({ ...line }))
  const [row] = ArrayData
  const { PipelineID, ...fields } = copy(row)
  Object.assign(fields, { Manager: '王芳', Manufacturer: '' })
  expect(JSON.parse(jsonToSend([{ PipelineID, ...fields }]))).toEqual([
    { ...line, Manager: '王芳' },
  ])
})
