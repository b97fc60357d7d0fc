import type { Movement } from './allocation'
import type { BillPurpose } from './stockLines'
import { type Ware, weighed } from './wares'

/** Returns the texts of a bill that follow from its `purpose`. */
export const billTexts = (purpose: BillPurpose) => {
  const count = purpose === '盘点' ? '实际数量' : `${purpose}数量`
  const asked = purpose === '盘点' ? '实际库存数量' : count
  return {
    list: `${purpose}清单`,
    none: `请添加${purpose}项目`,
    choose: () => `选择要${purpose}的项目`,
    listed: ({ name }: Ware) => `【${name}】已添加到${purpose}清单 请勿重复添加`,
    askCount: ({ name }: Ware) => `输入【${name}】${asked}`,
    typeCount: `输入${asked}`,
    refusedCount: '请输入有效的数量数字',
    /** Shown after a line is added. Empty if its card says enough. */
    added: '',
    recordedStock: (ware: Ware) => `当前记录库存量 ${weighed(ware)}`,
    count,
    badCount: `输入无效，请重新输入有效的${count}`,
    remark: '备注',
    time: `${purpose}时间`,
    staff: `${purpose}员工`,
    submit: `提交${purpose}结果`,
    byHand: '请在列表中点击【配置出库】按钮 手动选择配置出库项目',
    askBatches: (_: Movement) => '配置出库',
    missingBatches: ({ name }: Ware, _: Movement) => `请配置【${name}】出库批次数量`,
    saved: `${purpose}完成`,
  }
}

export type BillTexts = ReturnType<typeof billTexts>
