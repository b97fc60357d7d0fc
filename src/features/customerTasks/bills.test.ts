import { expect, test, vi } from 'vitest'
import type { BillItem } from '@/records/saleOut'
import { store } from '@/store'
import { Post, ServerFailure } from '@/utils/servers/request'
import { returning } from '../returnCollect/returning'
import { lineFromItem, lostBillReason, releaseBill } from './bills'

vi.mock('@/utils/servers/request', async (original) => ({
  ...(await original<typeof import('@/utils/servers/request')>()),
  Post: vi.fn(),
}))

const failure = (ResCode: number, ResDesc = '') =>
  new ServerFailure({ ResCode, ResDesc, ResData: null })

test.each([
  ['this device has', { IsSyncDevice: 1, SyncDeviceID: 'here' }, 1],
  ['of which the servers tell nothing', { SyncDeviceID: '' }, 1],
  ['that is deleted', failure(-1), 1],
  ['that another device has by now', { IsSyncDevice: 1, SyncDeviceID: 'there' }, 0],
  ['for which the office has named this device anew', { IsSyncDevice: 0, SyncDeviceID: 'here' }, 0],
  ['of which no answer came', failure(-4), 0],
])('giving up a bill %s', async (_, bill, releases) => {
  vi.mocked(Post).mockReset()
  store.DeviceInfo.deviceId = 'here'
  const readBill = async () => {
    if (bill instanceof ServerFailure) throw bill
    return bill
  }
  const releasePath = '/api/collect/ProductSaleTaskCancleMarkSync'
  await releaseBill({ readBill, releasePath }, 'B1').catch((error) => expect(error).toBe(bill))
  expect(Post).toHaveBeenCalledTimes(releases)
})

test('a bill that is known from a list is not read again', async () => {
  store.DeviceInfo.deviceId = 'here'
  const readBill = vi.fn(async () => ({ IsSyncDevice: 1, SyncDeviceID: 'here' }))
  const known = ['here', 'there'].map((SyncDeviceID) => ({
    BillNo: SyncDeviceID,
    IsSyncDevice: 1,
    SyncDeviceID,
  }))
  const bills = { readBill, waitingBills: async () => known }
  const losses = ['here', 'there', 'B3'].map((BillNo) => lostBillReason(bills, BillNo, known))
  expect(await Promise.all(losses)).toEqual([
    undefined,
    expect.stringContaining('其他设备'),
    undefined,
  ])
  expect(readBill.mock.calls).toEqual([['B3']])
})

test('a refused bill counts as lost only if the user may see bills', async () => {
  const refuse = (text: string) => async () => {
    throw failure(-1, text)
  }
  const readBill = refuse('单据已删除')
  expect(await lostBillReason({ readBill, waitingBills: async () => [] }, 'B1')).toBe('单据已删除')
  const waiting = [{ BillNo: 'B1', IsSyncDevice: 1, SyncDeviceID: 'here' }]
  expect(
    await lostBillReason({ readBill, waitingBills: async () => waiting }, 'B1'),
  ).toBeUndefined()
  const nothing = { readBill: refuse('无权限'), waitingBills: refuse('无权限') }
  await expect(lostBillReason(nothing, 'B1')).rejects.toThrow('无权限')
})

test('a return that the list of all returns lacks is only lost if it is refused itself', async () => {
  const answers: Record<string, unknown> = { QuerySaleRevokeBill: { BillNo: 'B1' } }
  vi.mocked(Post).mockImplementation(async (path) => {
    const answer = answers[path.split('/')[3]] ?? { ArrayData: [] }
    if (answer instanceof ServerFailure) throw answer
    return answer as never
  })
  expect(await lostBillReason(returning, 'B1')).toBeUndefined()
  answers.QuerySaleRevokeBill = failure(-1, '单据已删除')
  expect(await lostBillReason(returning, 'B1')).toBe('单据已删除')
})

test.each([
  ['2级 1纸 盒:3袋(500g) 计量:1.5kg', '1纸 盒:3袋'],
  ['2级 1箱:10袋 计量:5kg', '1箱:10袋'],
  ['1级 1袋', '1袋'],
])('the package %s has the ratio %s', (ProductPackageName, ProductPackageRatio) => {
  expect(lineFromItem({ ProductPackageName } as BillItem)).toMatchObject({ ProductPackageRatio })
})
