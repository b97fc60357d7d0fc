import { toast } from '@/screen'
import { CodePL } from '@/utils/QLib/codes'
import { alarm } from '@/utils/QLib/feedback'
import { ServerFailure } from '@/utils/request'

/** A code that tells no product may belong to any. */
export const refuseProduct = (productNum: number, goods: { ProductNum: number }) =>
  productNum !== 0 && productNum !== Number(goods.ProductNum)
    ? '此二维码非当前任务产品码,无法录入！\r\n请重新扫描'
    : undefined

export const refuseLevel = (level: number, expected: number) =>
  level !== expected
    ? `此二维码是[${level}级]码,无法录入！\r\n您需要扫描[${expected}级]码`
    : undefined

/** Why a code can't be collected for a line; one that tells neither product nor level can. */
export function refuseCode(
  code: string,
  line: { ProductNum: number; ScanCodeLevel: number },
  { CheckProduct = true, CheckLevel = true } = {},
) {
  const { ProductNum, Level } = CodePL(code)
  return (
    (CheckProduct && refuseProduct(ProductNum, line)) ||
    (CheckLevel && Level !== 0 && refuseLevel(Level, line.ScanCodeLevel)) ||
    undefined
  )
}

/** Says that a task has what it asks for. More codes are taken all the same. */
export const tellComplete = () =>
  alarm('扫码提示', '已达到任务需求数量，继续采集会超过任务实际产量', '采集目标已完成')

/** Says why a submission has failed: a refusal aloud, and until the user has read it. */
export async function tellFailure(failure: unknown) {
  if (!(failure instanceof ServerFailure)) throw failure
  if (failure.isUnanswered) toast(failure.reason)
  else if (!failure.isExpiry) await alarm('提交失败', failure.ResDesc)
}
