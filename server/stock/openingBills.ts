import { daysAgo } from '../clock'
import { materials } from '../company/materials'
import { warehouses } from '../company/places'
import { packagesOf } from '../company/products'
import { staff } from '../company/staff'
import type { Signed } from '../handlers'
import { worldState } from '../world'
import { breakage, check, pickFreely, readLine, transfer } from './bills'
import { stockAt, sums } from './index'
import { goods, material, type Wares } from './wares'

/** One bill of each kind, so that lists and histories have something to show from the start. */
worldState('openingBills', (world) => {
  const [member] = staff(world).filter(({ RoleNames }) => RoleNames === '仓管')
  const visit: Signed = { world, member, device: '', origin: '' }

  function record(wares: Wares<unknown>, ItemID: string, place: string) {
    const line = (count: number, sent = {}) => [readLine(world, wares, ItemID, count, sent)]
    const head = (days: number, Remark: string) =>
      ({ BillTime: daysAgo(days, '10:20'), DeductionModel: 'CreateTime', Remark }) as const
    const [{ ID, WarehouseID }] = stockAt(world, { ItemID })
    const InWarehouseID = warehouses(world).find(({ Name }) => Name === place)?.ID ?? 0
    const route = { OutWarehouseID: WarehouseID, InWarehouseID, Transfer: '' }
    transfer(visit, wares, { ...head(3, '腾出货位'), ...route }, line(2))
    breakage(visit, wares, { ...head(2, '搬运破损'), Breakager: '' }, line(1))
    const there = sums(stockAt(world, { ItemID })).SurplusCount / wares.size(world, ItemID)
    check(visit, wares, { ...head(1, '月度盘点'), Checker: '' }, line(there - 1))
    const OutItemJson = JSON.stringify([{ ID, OutCount: 1 }])
    const picked = { PickingTime: daysAgo(1, '16:40'), Pickinger: '' }
    pickFreely(visit, wares, [{ ...line(1, { OutItemJson })[0], picked }])
  }

  const [juice] = packagesOf(world, 1007).slice(-1)
  const [beans] = materials(world).filter(({ ItemName }) => ItemName === '黑豆')
  record(goods, juice.ProductPackageID, '成品库')
  record(material, beans.ItemID, '原料库')
})
