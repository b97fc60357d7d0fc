import type { StockBillHead } from '../../src/records/stock'
import { daysAgo, withClockAt } from '../clock'
import { materials } from '../company/materials'
import { warehouses } from '../company/places'
import { packagesOf } from '../company/products'
import { staff } from '../company/staff'
import type { MemberContext } from '../handlers'
import { worldState } from '../world'
import { bookBreakage, bookCheck, bookTransfer, pickFreely, readLine } from './bills'
import { stockWhere, sums } from './index'
import { goods, type ItemKind, material } from './items'
import { sortPast } from './pickings'

/** Creates one bill of each kind, so that lists and histories aren't empty at the start. */
worldState('openingBills', (world) => {
  const [member] = staff(world).filter(({ RoleNames }) => RoleNames === '仓管')
  const context: MemberContext = { world, member, device: '', origin: '' }

  function record(itemKind: ItemKind<unknown>, ItemID: string, place: string) {
    const line = (count: number, sent = {}) => [readLine(world, itemKind, ItemID, count, sent)]
    const on = (days: number, Remark: string, record: (head: StockBillHead) => void) => {
      const BillTime = daysAgo(days, '10:20')
      withClockAt(BillTime, () => record({ BillTime, DeductionModel: 'CreateTime', Remark }))
    }
    const [{ ID, WarehouseID }] = stockWhere(world, { ItemID })
    const InWarehouseID = warehouses(world).find(({ Name }) => Name === place)?.ID ?? 0
    const route = { OutWarehouseID: WarehouseID, InWarehouseID, Transfer: '' }
    on(3, '腾出货位', (head) => bookTransfer(context, itemKind, { ...head, ...route }, line(2)))
    on(2, '搬运破损', (head) =>
      bookBreakage(context, itemKind, { ...head, Breakager: '' }, line(1)),
    )
    const there =
      sums(stockWhere(world, { ItemID })).SurplusCount / itemKind.measure(world, ItemID).size
    on(1, '月度盘点', (head) =>
      bookCheck(context, itemKind, { ...head, Checker: '' }, line(there - 1)),
    )
    const OutItemJson = JSON.stringify([{ ID, OutCount: 1 }])
    const picked = { PickingTime: daysAgo(1, '16:40'), Pickinger: '' }
    pickFreely(context, itemKind, [{ ...line(1, { OutItemJson })[0], picked }])
  }

  const [juice] = packagesOf(world, 1007).slice(-1)
  const [beans] = materials(world).filter(({ ItemName }) => ItemName === '黑豆')
  record(goods, juice.ProductPackageID, '成品库')
  record(material, beans.ItemID, '原料库')
  sortPast(world)
})
