import { vibration } from '@/platform/vibration'
import { BAD_CODE } from '@/records'
import { choose, masked, toast } from '@/screen'
import { ToUrl } from '@/utils/navigation'
import { isPackLabel } from '../QLib/codes'
import { alarm, say } from '../QLib/feedback'
import { ServerFailure } from '../servers/request'
import { type Find, findContainingCode } from './findContainingCode'

/** Finds and removes scanned codes that the servers refuse. */
export interface Removal {
  find: Find
  remove: (code: string) => Promise<unknown>
}

/** Returns the code that made the servers refuse a request, if they name one. */
export const refusedCode = ({ ResCode, ResData }: ServerFailure) =>
  ResCode === BAD_CODE ? (ResData as { Code?: string } | null)?.Code : undefined

/** Tells the user why a submission failed. A refusal is spoken, and stays until it has been read. */
export async function tellFailure(failure: unknown) {
  if (!(failure instanceof ServerFailure)) throw failure
  if (failure.isUnanswered) toast.bad(failure.reason)
  else if (!failure.isLoginExpired) await alarm('提交失败', failure.ResDesc)
}

/** Tells the user why scanned goods were refused, and offers to remove the code that caused it. */
export async function tellRefusedGoods(failure: unknown, removal?: Removal) {
  const code = failure instanceof ServerFailure && refusedCode(failure)
  if (code) await tellBadCode(code, failure.ResDesc, removal)
  else await tellFailure(failure)
}

async function tellBadCode(code: string, problem: string, removal?: Removal) {
  const collected =
    removal && (await masked('核验中...', () => findContainingCode(code, removal.find)))
  // Some phones read codes in lower case.
  const isInside = collected && collected.toLowerCase() !== code.toLowerCase()
  const removeIt = isInside ? `删除 ${collected}` : '删除此码'
  vibration.long()
  say(problem)
  const chosen = await choose({
    title: '核验异常',
    tone: 'bad',
    message: isInside ? `${problem}\n此码随任务中的 ${collected} 一起提交` : problem,
    buttons: [
      '知道了',
      ...(collected ? [removeIt] : []),
      // The look-up only knows trace codes.
      ...(isPackLabel(code) ? [] : ['去看看']),
    ],
    danger: removeIt,
  })
  if (chosen === '去看看') ToUrl('/pages/Collect/CodeCheck', { Code: code })
  if (chosen === removeIt && collected) await removal?.remove(collected)
}
