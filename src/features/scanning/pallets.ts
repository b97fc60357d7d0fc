import { computed, ref } from 'vue'
import { agrees, toast, usePage } from '@/screen'
import { store } from '@/store'
import { sql, table } from '@/utils/device/SqlHelper'
import type { OutCodeRow } from '@/utils/device/taskTables'
import { ShowToast } from '@/utils/QLib/feedback'

export const isPallet = ({ Stack }: { Stack?: string }) => Stack === '1'

export const withPalletToggled = <Code extends { Stack?: string }>(code: Code): Code => ({
  ...code,
  Stack: isPallet(code) ? '0' : '1',
})

/** Marks new codes as whole pallets, while that is switched on for a scanning screen. */
export function usePalletMarks() {
  const isOn = ref(store.SysConfig.IsUseStack)
  const state = computed(() => (isOn.value ? '已启用托盘扫码标记' : '已停用托盘扫码标记'))

  usePage().onLoad(() => {
    const message = '当前采集已启用托盘扫码标记\n右上角[更多选项]可临时关闭'
    if (isOn.value) toast(message, { duration: 5000 })
  })

  return {
    isOn,
    stack: (): OutCodeRow['Stack'] => (isOn.value ? '1' : '0'),
    actions: {
      启停托盘扫码标记() {
        isOn.value = !isOn.value
        ShowToast(state.value, 'tts')
      },
    },
    notes: computed(() => ({ 启停托盘扫码标记: state.value })),
  }
}

/** Asks before the pallet mark of a collected code is toggled. */
export function confirmPalletToggle(code: Pick<OutCodeRow, 'Code' | 'Stack'>): Promise<boolean> {
  const isMarked = isPallet(code)
  return agrees({
    title: isMarked ? '取消托盘标记' : '托盘码标记',
    message: `${isMarked ? '您将取消托盘标记：' : '您将对此码标记为托盘码：'}${code.Code}`,
    confirmText: isMarked ? '确定取消此码的托盘标记' : '确定将此码标记为托盘出库',
    cancelText: '取消操作',
  })
}

export const togglePallet = (codeTable: string, code: Pick<OutCodeRow, 'Code' | 'Stack'>) =>
  sql`UPDATE ${table(codeTable)} SET Stack = ${isPallet(code) ? '0' : '1'} WHERE Code = ${code.Code}`
