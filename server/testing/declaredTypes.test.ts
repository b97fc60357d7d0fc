/*
 * Checks which requests `assertDeclared` lets through and which it refuses. A row of the table
 * gives a path, a request and a part of the expected message, or undefined if the request must
 * pass.
 */
import { expect, test } from 'vitest'
import { assertDeclared } from './declaredTypes'

const isId = (name: string) => name.endsWith('ID')
/**
 * The nulls lie two levels down, where null is accepted whatever the declared kind. Directly in
 * the request, as in the row with `ID: null`, it is refused.
 */
const need = { Bill: { BillNo: null }, Items: [{ ItemID: 7, DemandCount: 3, Remark: null }] }
const list = { PageNum: 1, Status: '', BillSTime: '', BillETime: '' }

test.each<[string, string, object, string | undefined]>([
  ['what was agreed on', 'Storage/CreateStorageDemandBill', need, undefined],
  [
    'a mark of the screen',
    'Storage/CreateStorageDemandBill',
    { ...need, Items: [{ ...need.Items[0], isChosen: true }] },
    'isChosen：无此参数',
  ],
  ['a field of another operation', 'Product/ProductPackages', { Keyword: '' }, 'Keyword：无此参数'],
  ['a text for a count', 'Storage/SubmitBatchScanPickingBill', { Items: { 7: '3' } }, '无效'],
  ['nobody as null', 'Product/CustomerAudit', { ID: null }, 'null 无效'],
  [
    'a shipment without all that was told of its batches',
    'Collect/CreateProductSaleOutCollectTaskFromCheckOver',
    { Items: [{ OutItemJson: '[{"StorageID":7,"BatchNo":"B1"}]', OutItems: [{ BatchNo: 'B1' }] }] },
    'OutItemJson：与清单不符',
  ],
  ['a whole range', 'Bill/StoragePurchaseBillsIncludeItems', list, undefined],
  ['another spelling', 'bill/storagePurchaseBillInfo', { BillNo: 'X' }, '无此接口'],
  ['no range', 'Bill/StoragePurchaseBillsIncludeItems', { Status: '' }, '缺少参数'],
])('%s', (_, path, request, refusal) => {
  // Deferred, so that `expect` makes the call and can catch the refusal.
  const ask = () => assertDeclared(`/api/${path}`, request, isId)
  if (refusal) expect(ask).toThrow(refusal)
  else expect(ask).not.toThrow()
})
