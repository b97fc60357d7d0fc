import { offer } from '@/screen'
import { store } from '@/store'
import { ToUrl } from '@/utils/navigation'
import { ShowToast } from '@/utils/QLib/feedback'

/** Companies can disable either way of making a bill of goods. */
export const isScanClosed = () => store.PlatformConfig.DisableProductScanModel === '1'
export const isFormClosed = () => store.PlatformConfig.DisableProductLogModel === '1'

/** Starts a bill of goods by scanning or with a form. Asks only if both are enabled. */
export function startBill(word: string, { scan, form }: { scan: string; form: string }) {
  if (isScanClosed() && isFormClosed()) return ShowToast.bad('入口已关闭', 'tts')
  if (isFormClosed()) return ToUrl(scan)
  if (isScanClosed()) return ToUrl(form)
  return offer(`请选择${word}方式`, {
    [`扫码${word}`]: () => ToUrl(scan),
    [`登记${word}`]: () => ToUrl(form),
  })
}
