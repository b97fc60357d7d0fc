import type { Toned } from '@/components/Facts.vue'
import { isSameId } from '@/records/ids'
import type { ProductDemandBill } from '@/records/orders'
import { store } from '@/store'
import { IsSelfOrg } from '@/utils/organisations'
import { hasAction } from '@/utils/rights'

type Order = Pick<ProductDemandBill, 'Status' | 'StoreID' | 'CreaterID' | 'PrincipalID'>

const states: Record<Order['Status'], Toned> = {
  0: { text: '待处理', tone: 'faint' },
  1: { text: '排产中', tone: 'good' },
  2: { text: '产销中', tone: 'action' },
  3: { text: '销售中', tone: 'action' },
  4: { text: '已完结', tone: 'warn' },
  [-1]: { text: '待审核', tone: 'faint' },
  [-11]: { text: '审核中', tone: 'faint' },
  [-2]: { text: '已拒绝', tone: 'bad' },
  [-3]: { text: '已作废', tone: 'bad' },
}

/** Undefined for a state that nobody knows. */
export const orderState = ({ Status }: Pick<Order, 'Status'>): Toned | undefined => states[Status]

/** For the filters of lists. */
export const orderStates = Object.entries(states).map(([value, { text }]) => ({
  name: String(text),
  value: Number(value),
}))

export type OrderWay =
  '详情' | '销售发货' | '指派采集销售' | '码激活销售' | '结单' | '作废' | '编辑' | '审核'

/**
 * What the user can do with an order, by the company's settings. Where orders are audited, or settled at
 * their audit, nothing is shipped before.
 */
export function waysOf(
  { Status, StoreID, CreaterID, PrincipalID }: Order,
  { ProductOrderAudit, SaleSettlementOpportunity }: Record<string, string>,
): OrderWay[] {
  if (!IsSelfOrg(StoreID)) return ['详情']
  const isOpen = Status >= 0 && Status < 4
  const isWaiting = Status === -1
  const isChangeable = isWaiting || Status === -2
  const isAudited = ProductOrderAudit === '1'
  const isShippable = isOpen || (isWaiting && !isAudited && SaleSettlementOpportunity !== '1')
  const { StoreStaffID } = store.AccountInfo ?? {}
  const isMine = !!StoreStaffID && [CreaterID, PrincipalID].some((id) => isSameId(id, StoreStaffID))
  const may = (right: OrderWay) => hasAction('销售信息', '销售订货单', right)
  const ways: Record<OrderWay, boolean> = {
    详情: true,
    销售发货: isShippable && !isAudited,
    指派采集销售: isShippable && isAudited,
    码激活销售: isShippable && store.PlatformConfig.PreCollection === '1',
    结单: isOpen && may('结单'),
    作废: isChangeable && may('作废'),
    编辑: isChangeable && isMine,
    审核: isWaiting && may('审核'),
  }
  return (Object.keys(ways) as OrderWay[]).filter((way) => ways[way])
}
