import { computed, ref } from 'vue'
import type { ScanInterceptor } from '@/features/scanning/corrections'
import { agrees, events, tell, usePage } from '@/screen'
import { passOnScan } from '@/utils/QLib/feedback'
import { Post, waitForAnswer } from '@/utils/servers/request'

/** Looks up the package around the next code, and offers to collect that instead. */
export function usePackageLookUp(): ScanInterceptor {
  const page = usePage()
  const isWaiting = ref(false)
  const end = () => {
    isWaiting.value = false
  }

  page.onTitleButton('小码查大码', () => {
    isWaiting.value = true
    events.emit('StartScan', {})
  })

  async function lookUp(Code: string) {
    const info = await waitForAnswer('查询中...', () =>
      Post('/api/TraceCode/QueryCodeInfo', { Code }),
    )
    const PCode = info?.Code?.PCode
    const title = '查询提示'
    if (!PCode) return tell({ title, tone: 'bad', message: '当前追溯码查询不到父级码' })
    const message = `当前扫码的父级码为：${PCode}`
    const isWanted = await agrees({ title, message, confirmText: '确认加入扫码列表' })
    // Deliver it like a trace address. In plain text, devices may cut off what other makers add to codes.
    if (isWanted) passOnScan(`?c=${PCode}`)
  }

  return {
    prompt: computed(() => (isWaiting.value ? '请扫描小码，查询它的大码' : '')),
    end,
    takeCode(code) {
      if (!isWaiting.value) return undefined
      end()
      return async () => void lookUp(code)
    },
  }
}
