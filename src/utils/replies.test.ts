import { expect, test } from 'vitest'
import type { Path } from '@/records'
import { withoutNulls } from './replies'

const noRows = { ArrayData: [], TotalCount: 0, CurrentPageSize: 0, CurrentPageNum: 0 }
const page = (row: object) => ({ ...noRows, ArrayData: [row] })

test.each<[string, Path, unknown, unknown]>([
  ['a list', '/api/report/ProducePlans', null, []],
  ['a page', '/api/Product/Products', null, noRows],
  ['the rows of a page', '/api/Product/Products', { ...noRows, ArrayData: null }, noRows],
  [
    'what a row holds, unless it may be null or is a number',
    '/api/store/SearchStoreStaffs',
    page({ StaffID: null, StaffName: null, Account: null }),
    page({ StaffID: null, StaffName: '', Account: null }),
  ],
  [
    'a list in a row, and what it holds',
    '/api/store/StaffMenuActions',
    [{ BannerSubMenus: null }, { BannerSubMenus: [{ Actions: null }] }],
    [{ BannerSubMenus: [] }, { BannerSubMenus: [{ Actions: [] }] }],
  ],
  ['a map', '/api/Store/StoreSettingObjByKeys', { Open: null }, { Open: '' }],
  [
    'figures',
    '/api/report/AppHomeStatistics',
    { AssetInfo: { TotalAmount: null }, SaleProductWeightTop: null },
    { AssetInfo: { TotalAmount: 0 }, SaleProductWeightTop: [] },
  ],
  ['a record that is not there', '/api/TraceCode/QueryCodeInfo', null, null],
  [
    'parts of a record',
    '/api/TraceCode/QueryCodeInfo',
    { Code: { PCode: null }, Produce: null, SubCodes: null, BillCodes: null },
    { Code: { PCode: '' }, Produce: null, SubCodes: [], BillCodes: [] },
  ],
  ['a reply of no known type', '/api/Customer/ReadStoreNotic', null, null],
])('null is read as the type says: %s', (_, path, reply, expected) => {
  expect(withoutNulls(path, reply)).toEqual(expected)
})
