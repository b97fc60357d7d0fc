/*
 * Checks through the request handlers what dividing a company into a factory and a sales
 * organisation changes: which records staff see, which goods they can take and which sale tasks a
 * device is offered. The tests of a divided company sign in as a member through `as`, and those of
 * an undivided one post through `on`. Each test asks for its own company, so the bills and tasks
 * it creates matter only to its own later steps.
 */
import { expect, test } from 'vitest'
import type { Request } from '../../src/records'
import { demoCodes } from '../company/goods'
import { factoryOrg, salesOrg } from '../company/organisations'
import { packageOf } from '../company/products'
import { dividedCompany, testServers } from '../testing/testServers'
import { newWorld } from '../world'

test('staff see the records, accounts and totals of their own organisation', () => {
  const keeper = dividedCompany().as('cangguan')
  // Leaving the organisation out, sending an empty one or naming the other one must give the same
  // three factory accounts, so the filter can't widen what this member sees.
  for (const StoreID of [undefined, '', factoryOrg, salesOrg]) {
    const { ArrayData } = keeper('/api/Store/QueryStoreAccounts', { PageSize: 10, StoreID })
    expect(ArrayData.map((account) => account.StoreID)).toEqual([
      factoryOrg,
      factoryOrg,
      factoryOrg,
    ])
  }
  // The count in the statistics must equal the number of outgoing log rows, though the two
  // requests send different `InOut` values.
  const { OutlayCount } = keeper('/api/store/QueryStoreAccountLogstatistics', { InOut: 0 })
  const outlays = keeper('/api/Store/QueryStoreAccountLogs', { PageSize: 99, InOut: 1 })
  expect(outlays.TotalCount).toBe(OutlayCount)
  expect(outlays.ArrayData.every(({ StoreID }) => StoreID === factoryOrg)).toBe(true)
})

test('while a company is not divided, a query for one organisation is for all', () => {
  const post = testServers().on('A')
  // Called without an argument, this sends an undefined `StoreID`, so the query names no
  // organisation.
  const count = (StoreID?: number) =>
    post('/api/Product/QueryProductStoragesGroupByPackage', { PageSize: 10, StoreID }).TotalCount
  expect(count(factoryOrg)).toBe(count())
})

test('goods of another organisation can only be taken by an application', () => {
  const seller = dividedCompany().as('liangdi')
  const Codes = [demoCodes.carton]
  // The same carton is tried in several ways of taking goods by code, and each must fail with a
  // message that names the code.
  const refusal = `${demoCodes.carton} 属于其他组织`
  const check = Codes.map((Code) => ({ Code }))
  expect(() => seller('/api/Collect/CheckProductStorageCodes', { Codes: check })).toThrow(refusal)
  const [Code] = Codes
  expect(() => seller('/api/Collect/RealTimeCheckCode', { Code })).toThrow(refusal)
  // The package ID is looked up in a fresh world, so it has to agree with the one in the seller's
  // company.
  const { ProductPackageID } = packageOf(newWorld(), 1001, 3)
  const sale = { Code, ProductPackageID }
  expect(() => seller('/api/Collect/CheckAndQueryWaitOutItems', sale)).toThrow(refusal)
  const path = '/api/Bill/CreateProductStorageBreakageBillFromCodes'
  expect(() => seller(path, { Codes })).toThrow(refusal)
  // The transfer below is made from a stock row instead of a code, so a row of the factory is
  // queried first. Its refusal has another text, which tells the seller to apply for a transfer.
  const query = { PageSize: 1, StoreID: factoryOrg }
  const [item] = seller('/api/Product/QueryProductStoragesGroupByPackage', query).ArrayData
  expect(() =>
    seller('/api/bill/CreateProductStorageTransferBill', {
      BillTime: '2026-01-05 10:00',
      DeductionModel: 'CreateTime',
      Transfer: '',
      TransferID: '',
      OutStoreID: factoryOrg,
      OutWarehouseID: 405,
      OutWarehouseName: '',
      InStoreID: salesOrg,
      InWarehouseID: 415,
      InWarehouseName: '',
      Items: [{ ...item, SourceSurplusCount: 1, TransferCount: 1 }],
    }),
  ).toThrow('须申请调拨')
})

test('a sale waits for the device that was named, whatever organisation it belongs to', () => {
  const { as } = dividedCompany()
  const DeviceID = 'PDA-2024-1'
  const offered = () => as('cangguan')('/api/Collect/QueryProductSaleTasks', { DeviceID })
  // Tasks may already be waiting for the device, so later counts are compared with this one and
  // not with a fixed number.
  const { TotalCount } = offered()
  const publish = (SyncDeviceID: string) => {
    const Items = [{ ProductPackageID: 'G10012', SaleCount: 1, SingleAmount: 39 }]
    const path = '/api/bill/CreateSaleCollectTask'
    const task = { SalerID: 8001, BillTime: '', SyncDeviceID, Items }
    as('liangdi')(path, task as unknown as Request<typeof path>)
  }
  // A task for another device must leave the list as it was, while the next one, for this device,
  // must add exactly one.
  publish('PDA-2024-3')
  expect(offered().TotalCount).toBe(TotalCount)
  publish(DeviceID)
  const [{ BillNo }] = offered().ArrayData
  expect(offered().TotalCount).toBe(TotalCount + 1)
  as('cangguan')('/api/collect/ProductSaleTaskMarkSync', { BillNo, DeviceID })
})

test('user actions are in the platform log, and picked goods are no longer in stock', () => {
  const post = testServers().on('A')
  const Codes = [{ Code: demoCodes.carton }]
  // Picking submits the result of this check, so the check has to come first. The same check must
  // fail afterwards because the carton has left the stock.
  const CodesCheckResult = post('/api/Collect/CheckProductStorageCodes', { Codes })
  post('/api/Collect/SubmitProductStorageScanPicking', { CodesCheckResult, Remark: '' })
  expect(() => post('/api/Collect/CheckProductStorageCodes', { Codes })).toThrow('已出库')
  // The first row is expected to be the picking, so the refused check before it must not have put
  // a newer entry on top.
  const [last] = post('/api/Store/QueryStoreActionLogs', { PageSize: 10 }).ArrayData
  expect(last).toMatchObject({ Type: '领料管理', Content: '提交领料单', Creater: '沈清和' })
})
