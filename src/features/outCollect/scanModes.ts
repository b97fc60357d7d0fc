import { computed, ref, watch } from 'vue'
import { refusalBy } from '@/features/scanning/refusals'
import { vibration } from '@/platform/vibration'
import { toast, usePage } from '@/screen'
import { store } from '@/store'
import type { TaskLine } from '@/utils/device/taskTables'
import { ShowToast, say } from '@/utils/QLib/feedback'
import { GetSysConfigObj } from '@/utils/QLib/settings'
import { useAnswer } from '@/utils/servers/reading'
import { noToastOfScan, Post, ServerFailure } from '@/utils/servers/request'

/** Options for scanning outgoing goods. The user can switch them while scanning. */
export function useScanModes() {
  const page = usePage()
  /** New codes stand for whole pallets. */
  const IsUseStack = ref(store.SysConfig.IsUseStack)
  /** The servers check codes while they are scanned. */
  const OutRealTimeCheck = ref(false)
  /** Whether the company wants these checks. The user can switch them off. */
  const realTimeCheck = useAnswer(
    async () => (await GetSysConfigObj('OutRealTimeCheck')).OutRealTimeCheck === '1',
    (isOffered) => {
      OutRealTimeCheck.value = isOffered
    },
  )

  page.onLoad(() => {
    if (IsUseStack.value) {
      toast('当前采集已启用托盘扫码标记\n右上角[更多选项]可临时关闭', { duration: 3000 })
      say('已开启默认托盘标记', true)
    }
  })

  watch(IsUseStack, (isOn) =>
    ShowToast(isOn ? '已开启默认托盘标记' : '已关闭默认托盘标记', 'appendtts'),
  )
  watch(OutRealTimeCheck, (isOn) =>
    ShowToast(isOn ? '已开启实时校验' : '已关闭实时校验', 'appendtts'),
  )

  /** Returns why the servers refuse a code. A mixed scan has no `line`. */
  async function RealTimeCheck(Code: string, line?: Pick<TaskLine, 'ProductNum'>) {
    const message = await askServer(Code, line)
    const spoken = `${line ? '' : '实时'}校验异常,请及时处理`
    return message && { title: '实时校验异常', message, spoken }
  }

  const switcher = (flag: typeof IsUseStack) => () => {
    vibration.long()
    flag.value = !flag.value
  }

  return {
    IsUseStack,
    OutRealTimeCheck,
    /** Undefined while real-time checks are switched off. */
    check: computed(() => (OutRealTimeCheck.value ? RealTimeCheck : undefined)),
    /** Adds the switches to the menu of a scanning screen. */
    menu: (actions: Record<string, () => unknown>) => ({
      启停托盘扫码标记: switcher(IsUseStack),
      ...actions,
      ...(realTimeCheck.value && { 启停实时校验: switcher(OutRealTimeCheck) }),
    }),
  }
}

/** Scanning again doesn't help users who have no connection for long. */
const OFFLINE_ADVICE = '没有网络时，可点右上角[更多选项]中的[启停实时校验]，停用后再扫描'

async function askServer(
  Code: string,
  line?: Pick<TaskLine, 'ProductNum'>,
): Promise<string | undefined> {
  try {
    const { ProductNum } = await Post('/api/Collect/RealTimeCheckCode', { Code }, noToastOfScan)
    const isOfLine = !line || Number(ProductNum) === Number(line.ProductNum)
    return isOfLine ? undefined : '此二维码非当前任务产品,无法录入！'
  } catch (failure) {
    if (!(failure instanceof ServerFailure)) throw failure
    return failure.isUnanswered ? `${refusalBy(failure)}。\n${OFFLINE_ADVICE}` : refusalBy(failure)
  }
}
