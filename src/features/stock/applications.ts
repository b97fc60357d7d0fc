import { statesOf } from '@/components/states'
import { isSameId } from '@/records/ids'
import type { ProductStorageTransferApplyBill } from '@/records/productStock'
import { store } from '@/store'
import { hasMenu } from '@/utils/rights'

type Bill = ProductStorageTransferApplyBill

export const applicationStates = statesOf({
  [-1]: ['等待审核', 'warn'],
  0: ['正在审核', 'action'],
  1: ['审核通过', 'good'],
  2: ['调拨完结', 'faint'],
  [-2]: ['审核被拒绝', 'bad'],
  [-3]: ['撤销审核', 'faint'],
})

export type ApplicationAction = '撤销申请' | '申请单详情' | '申请单审核' | '扫码调拨'

/** Returns what the user can do with an application, besides viewing it. */
export function actionsForApplication({
  InStoreID,
  OutStoreID,
  BillStatus,
}: Bill): ApplicationAction[] {
  const { CurrentStoreID, IsSuper, RoleNames } = store.AccountInfo ?? {}
  const isOwn = (StoreID: number) => isSameId(StoreID, CurrentStoreID)
  if (isOwn(InStoreID)) return BillStatus === -1 ? ['撤销申请', '申请单详情'] : []
  if (!isOwn(OutStoreID)) return []
  if (BillStatus === -1) return ['申请单审核']
  const isKeeper = IsSuper === 1 || !!RoleNames?.includes('仓管')
  const mayTransfer = isKeeper && hasMenu('产品及库存', '产品调拨')
  return BillStatus === 1 && mayTransfer ? ['扫码调拨'] : []
}
