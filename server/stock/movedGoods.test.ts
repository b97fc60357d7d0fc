import { expect, test } from 'vitest'
import type { Request } from '../../src/records'
import { openingCode } from '../company/goods'
import { factoryOrg } from '../company/organisations'
import { packageOf } from '../company/products'
import { dividedCompany } from '../testing/testServers'

const MOVE = '/api/bill/CreateProductStorageTransferBill'
const CHECK = '/api/Collect/CheckProductStorageCodes'

test('goods moved by a form are found by their new organisation, in their new warehouse', () => {
  const { world, as } = dividedCompany()
  const [keeper, seller] = [as('cangguan'), as('liangdi')]
  const { ProductPackageID } = packageOf(world, 1001, 3)
  const move = (OutWarehouseID: number, InWarehouseID: number, TransferCount: number) =>
    keeper(MOVE, {
      ...{ BillTime: '2026-01-05 10:00', DeductionModel: 'CreateTime', OutStoreID: factoryOrg },
      ...{ OutWarehouseID, InWarehouseID, Items: [{ ProductPackageID, TransferCount }] },
    } as unknown as Request<typeof MOVE>)
  const placesOf = (post: typeof keeper, ...cartons: number[]) =>
    post(CHECK, {
      Codes: cartons.map((carton) => ({ Code: openingCode(0, carton, 3), Stack: '0' })),
    }).Products.map(({ WarehouseName, PlanProducts: [{ Count }] }) => [WarehouseName, Count])

  // Move one of four cartons to another warehouse, and one to another organisation.
  move(405, 406, 1)
  move(405, 411, 1)
  expect(placesOf(keeper, 0, 1, 2)).toEqual([
    ['成品常温库', 2],
    ['成品冷藏库', 1],
  ])
  expect(placesOf(seller, 3)).toEqual([['南湖成品周转库', 1]])
  expect(() => placesOf(seller, 1)).toThrow('属于其他组织')
})
