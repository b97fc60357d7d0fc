import type { Toned } from '@/components/Facts.vue'
import { isSameId } from '@/records/ids'
import type { ProductStorageTransferApplyBill } from '@/records/productStock'
import { store } from '@/store'
import { hasMenu } from '@/utils/rights'

type Bill = ProductStorageTransferApplyBill

const states: Record<Bill['BillStatus'], Toned> = {
  [-1]: { text: '等待审核', tone: 'warn' },
  0: { text: '正在审核', tone: 'action' },
  1: { text: '审核通过', tone: 'good' },
  2: { text: '调拨完结', tone: 'faint' },
  [-2]: { text: '审核被拒绝', tone: 'bad' },
  [-3]: { text: '撤销审核', tone: 'faint' },
}

/** Undefined for a state that only other screens know. */
export const applicationState = ({ BillStatus }: Bill): Toned | undefined => states[BillStatus]

export type ApplicationWay = '撤销申请' | '申请单详情' | '申请单审核' | '扫码调拨'

/** What the user can do with an application, beside looking at it. */
export function waysOf({ InStoreID, OutStoreID, BillStatus }: Bill): ApplicationWay[] {
  const { CurrentStoreID, IsSuper, RoleNames } = store.AccountInfo ?? {}
  const isOwn = (StoreID: number) => isSameId(StoreID, CurrentStoreID)
  if (isOwn(InStoreID)) return BillStatus === -1 ? ['撤销申请', '申请单详情'] : []
  if (!isOwn(OutStoreID)) return []
  if (BillStatus === -1) return ['申请单审核']
  const isKeeper = IsSuper === 1 || !!RoleNames?.includes('仓管')
  const mayTransfer = isKeeper && hasMenu('产品及库存', '产品调拨')
  return BillStatus === 1 && mayTransfer ? ['扫码调拨'] : []
}
