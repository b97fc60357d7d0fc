import { computed, ref, watch } from 'vue'
import { refusalBy } from '@/features/scanning/refusals'
import { vibration } from '@/platform/vibration'
import { events, toast, usePage } from '@/screen'
import { store } from '@/store'
import { ShowToast } from '@/utils/QLib/feedback'
import { useAnswer } from '@/utils/reading'
import { Post, quietOfScan, ServerFailure } from '@/utils/request'
import type { TaskLine } from '@/utils/taskTables'

/** How codes are taken when goods leave stock. The user may switch it while scanning. */
export function useScanModes() {
  const page = usePage()
  /** New codes stand for whole pallets. */
  const IsUseStack = ref(store.SysConfig.IsUseStack)
  /** Whether codes are checked now while they are scanned. */
  const OutRealTimeCheck = ref(false)
  /** Whether the company wants that; the user may switch it off. */
  const realTimeCheck = useAnswer(
    async () => {
      const key = 'OutRealTimeCheck'
      return (await Post('/api/Store/StoreSettingObjByKeys', { SKeys: key }))[key] === '1'
    },
    (isOffered) => {
      OutRealTimeCheck.value = isOffered
    },
  )

  page.onLoad(() => {
    if (IsUseStack.value) {
      toast('当前采集已启用托盘扫码标记\n右上角[更多选项]可临时关闭', { duration: 3000 })
      events.emit('tts', { txt: '已开启默认托盘标记', append: true })
    }
  })

  watch(IsUseStack, (isOn) =>
    ShowToast(isOn ? '已开启默认托盘标记' : '已关闭默认托盘标记', 'appendtts'),
  )
  watch(OutRealTimeCheck, (isOn) =>
    ShowToast(isOn ? '已开启实时校验' : '已关闭实时校验', 'appendtts'),
  )

  /** Why a code can't be taken, as the servers say; of a mixed scan there is no line. */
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
    /** Asks the servers, while that is switched on. */
    check: computed(() => (OutRealTimeCheck.value ? RealTimeCheck : undefined)),
    /** The menu of a scanning screen with the switches around its other entries. */
    menu: (actions: Record<string, () => unknown>) => ({
      启停托盘扫码标记: switcher(IsUseStack),
      ...actions,
      ...(realTimeCheck.value && { 启停实时校验: switcher(OutRealTimeCheck) }),
    }),
  }
}

async function askServer(
  Code: string,
  line?: Pick<TaskLine, 'ProductNum'>,
): Promise<string | undefined> {
  try {
    const { ProductNum } = await Post('/api/Collect/RealTimeCheckCode', { Code }, quietOfScan)
    const isOfLine = !line || Number(ProductNum) === Number(line.ProductNum)
    return isOfLine ? undefined : '此二维码非当前任务产品,无法录入！'
  } catch (failure) {
    if (!(failure instanceof ServerFailure)) throw failure
    return refusalBy(failure)
  }
}
