import { now } from '../clock'
import { actionLogs } from '../company/activity'
import type { MemberContext } from '../handlers'
import { newNumber } from '../storedRecords'

/** How the platform log names a change, by words in the operation's name. The first match counts. */
const changes: [word: RegExp, text: string][] = [
  [/^(Create|Add|Record)/, '新增'],
  [/^Del/, '删除'],
  [/^(Modify|Edit|Set|Save|Change|Sync)|Replace$/, '修改'],
  [/^(Submit|ProducePlanPicking|BatchSave)/, '提交'],
  [/^Copy/, '复制'],
  [/^Abolition/, '作废'],
]

const records: [word: RegExp, type: string, text: string][] = [
  [/Audit/, '单据审核', '审核结果'],
  [/TransferApply/, '库存调拨', '调拨申请'],
  [/Pickings?(Bill)?$/, '领料管理', '领料单'],
  [/StorageCheckBill|ScanCheck/, '库存盘点', '盘点单'],
  [/Breakage|ScanBroken/, '库存报损', '报损单'],
  [/StorageTransfer|ScanTransfer/, '库存调拨', '调拨单'],
  [/Revoke|ReturnIn/, '退货管理', '退货单'],
  [/Sale|OutFuzzy|2Transfer|PreCollection/, '销售管理', '销售单'],
  [/Purchase/, '采购管理', '采购单'],
  [/TraceCode|CodeBatch|Replace/, '数码管理', '追溯码'],
  [/Workmanship|Formula(?!s)|ProduceMaterial/, '工艺管理', '生产工艺'],
  [/Plan|InCollect|Detection|THLog/, '生产管理', '生产记录'],
  [/Equipment/, '设备管理', '设备'],
  [/Driver/, '运输管理', '承运人'],
  [/Supplier/, '供应商管理', '供应商'],
  [/StorageItem/, '物料管理', '物料'],
  [/Product/, '产品管理', '产品'],
  [/AccountLog|StoreAccount$|DefaultAccount/, '资金管理', '资金账户'],
  [/Staff|Role|Group|DeviceAccount/, '员工管理', '员工信息'],
  [/Warehouse|Factory|Pipeline|Store|Delegation/, '企业资料', '企业资料'],
]

/** Logs a member's change. Skips reads, and calls that devices make automatically. */
export function noteAction(path: string, context: MemberContext) {
  const operation = path.split('/').pop() ?? ''
  const change = changes.find(([word]) => word.test(operation))
  const record = records.find(([word]) => word.test(operation))
  if (!change || !record || /CollectDevice/.test(operation)) return
  addLogEntry(context, record[1], change[1] + record[2])
}

export const addLogEntry = (
  { world, member }: Pick<MemberContext, 'world' | 'member'>,
  Type: string,
  Content: string,
) =>
  actionLogs(world).unshift({
    ID: newNumber({ world }),
    Type,
    Source: '手机端',
    Creater: member.StaffName,
    Content,
    LogTime: now(),
    StoreID: member.CurrentStoreID,
  })
