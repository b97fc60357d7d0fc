import type { StockBillHead } from '../../src/records/stock'
import { at, daysAgo } from '../clock'
import { materials } from '../company/materials'
import { warehouses } from '../company/places'
import { packagesOf } from '../company/products'
import { staff } from '../company/staff'
import type { Signed } from '../handlers'
import { worldState } from '../world'
import { breakage, check, pickFreely, readLine, transfer } from './bills'
import { stockAt, sums } from './index'
import { sortPast } from './pickings'
import { goods, material, type Wares } from './wares'

/** Creates one bill of each kind, so that lists and histories aren't empty at the start. */
worldState('openingBills', (world) => {
  const [member] = staff(world).filter(({ RoleNames }) => RoleNames === '仓管')
  const visit: Signed = { world, member, device: '', origin: '' }

  function record(wares: Wares<unknown>, ItemID: string, place: string) {
    const line = (count: number, sent = {}) => [readLine(world, wares, ItemID, count, sent)]
    const on = (days: number, Remark: string, record: (head: StockBillHead) => void) => {
      const BillTime = daysAgo(days, '10:20')
      at(BillTime, () => record({ BillTime, DeductionModel: 'CreateTime', Remark }))
    }
    const [{ ID, WarehouseID }] = stockAt(world, { ItemID })
    const InWarehouseID = warehouses(world).find(({ Name }) => Name === place)?.ID ?? 0
    const route = { OutWarehouseID: WarehouseID, InWarehouseID, Transfer: '' }
    on(3, '腾出货位', (head) => transfer(visit, wares, { ...head, ...route }, line(2)))
    on(2, '搬运破损', (head) => breakage(visit, wares, { ...head, Breakager: '' }, line(1)))
    const there = sums(stockAt(world, { ItemID })).SurplusCount / wares.size(world, ItemID)
    on(1, '月度盘点', (head) => check(visit, wares, { ...head, Checker: '' }, line(there - 1)))
    const OutItemJson = JSON.stringify([{ ID, OutCount: 1 }])
    const picked = { PickingTime: daysAgo(1, '16:40'), Pickinger: '' }
    pickFreely(visit, wares, [{ ...line(1, { OutItemJson })[0], picked }])
  }

  const [juice] = packagesOf(world, 1007).slice(-1)
  const [beans] = materials(world).filter(({ ItemName }) => ItemName === '黑豆')
  record(goods, juice.ProductPackageID, '成品库')
  record(material, beans.ItemID, '原料库')
  sortPast(world)
})
