import { statesOf } from '@/components/states'
import { isSameId } from '@/records/ids'
import { CLOSED, type ProductDemandBill } from '@/records/orders'
import { store } from '@/store'
import { IsSelfOrg } from '@/utils/organisations'
import { hasAction } from '@/utils/rights'

type Order = Pick<ProductDemandBill, 'Status' | 'StoreID' | 'CreaterID' | 'PrincipalID'>

export const orderStates = statesOf({
  0: ['待处理', 'faint'],
  1: ['排产中', 'good'],
  2: ['产销中', 'action'],
  3: ['销售中', 'action'],
  4: ['已完结', 'warn'],
  [-1]: ['待审核', 'faint'],
  [-11]: ['审核中', 'faint'],
  [-2]: ['已拒绝', 'bad'],
  [-3]: ['已作废', 'bad'],
})

export type OrderAction =
  '详情' | '销售发货' | '指派采集销售' | '码激活销售' | '结单' | '作废' | '编辑' | '审核'

/**
 * Returns what the user can do with an order. If the company audits orders, or settles them at their audit,
 * nothing can be shipped before that.
 */
export function actionsForOrder(
  { Status, StoreID, CreaterID, PrincipalID }: Order,
  { ProductOrderAudit, SaleSettlementOpportunity }: Record<string, string>,
): OrderAction[] {
  if (!IsSelfOrg(StoreID)) return ['详情']
  const isOpen = Status >= 0 && Status < CLOSED
  const isWaiting = Status === -1
  const isChangeable = isWaiting || Status === -2
  const isAudited = ProductOrderAudit === '1'
  const isShippable = isOpen || (isWaiting && !isAudited && SaleSettlementOpportunity !== '1')
  const { StoreStaffID } = store.AccountInfo ?? {}
  const isMine = !!StoreStaffID && [CreaterID, PrincipalID].some((id) => isSameId(id, StoreStaffID))
  const may = (right: OrderAction) => hasAction('销售信息', '销售订货单', right)
  const actions: Record<OrderAction, boolean> = {
    详情: true,
    销售发货: isShippable && !isAudited,
    指派采集销售: isShippable && isAudited,
    码激活销售: isShippable && store.PlatformConfig.PreCollection === '1',
    结单: isOpen && may('结单'),
    作废: isChangeable && may('作废'),
    编辑: isChangeable && isMine,
    审核: isWaiting && may('审核'),
  }
  return (Object.keys(actions) as OrderAction[]).filter((action) => actions[action])
}
