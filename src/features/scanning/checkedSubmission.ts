import { vibration } from '@/platform/vibration'
import { choose, masked, toast } from '@/screen'
import { ToUrl } from '@/utils/pageFunctions'
import { ServerFailure } from '@/utils/request'
import { affirmAttempt, denyAttempt, hasOpenAttempt, say } from '@/utils/TaskManager/booking'
import { collectedWith, type Find } from './collectedWith'
import { tellFailure } from './refusals'

const BAD_CODE = -2

interface Removal {
  find: Find
  remove: (code: string) => Promise<unknown>
}

/** How a task with its codes is booked: the servers check it, the user confirms what they would do. */
interface Road<Result> {
  TaskID: string
  /** A code that an earlier attempt would have booked; none when all were held back from it. */
  anyCode: () => Promise<string | undefined>
  /** Undefined when nothing could be checked and the user knows it. */
  check: () => Promise<Result | undefined>
  /** Whether a code that the servers refuse is where this task would have brought it. */
  isBooked: (code: string) => Promise<boolean>
  /** True once the user has confirmed the result and it is booked. It may fail as a check does. */
  confirm: (result: Result) => Promise<boolean | undefined>
  /** Takes what the servers refuse out of the task; never what may be booked already. */
  removal?: Removal
  /** Notes that an earlier attempt has booked the task. */
  close: () => Promise<unknown>
}

export async function submitChecked<Result>(road: Road<Result>): Promise<boolean> {
  const isRepeated = await masked('核验中...', () => hasOpenAttempt(road.TaskID))
  if (isRepeated) {
    const way = await askAboutAttempt()
    if (way === '查询数码去向') {
      const code = await road.anyCode()
      if (code) lookUp(code)
      else toast('上次提交的数码均为异常码，没有可查询的数码')
    }
    if (way === '已生效，标记为已提交') {
      await road.close()
      return true
    }
    if (way !== '未生效，重新核验') return false
    await denyAttempt(road.TaskID)
  }
  try {
    const result = await road.check()
    return result !== undefined && (await road.confirm(result)) === true
  } catch (failure) {
    if (!(failure instanceof ServerFailure)) throw failure
    const code = refusedCode(failure)
    const isBooked = async () => !!code && road.isBooked(code).catch(() => false)
    if (isRepeated && (await masked('核验中...', isBooked)))
      return closeBooked(road, failure.ResDesc)
    await tellRefusal(failure, isRepeated ? undefined : road.removal)
    return false
  }
}

/** Tells that a refusal proves the earlier attempt to have booked the task. True once that is noted. */
export async function closeBooked(
  { TaskID, close }: Pick<Road<unknown>, 'TaskID' | 'close'>,
  proof: string,
) {
  await affirmAttempt(TaskID)
  const way = await choose({
    title: '上次提交已生效',
    message: `${proof}。\n这是本任务上次提交的结果，请勿重复提交。`,
    buttons: ['已生效，标记为已提交', '取消'],
  })
  if (way !== '已生效，标记为已提交') return false
  await close()
  return true
}

const askAboutAttempt = () =>
  choose({
    title: '上次提交未收到答复',
    message:
      '此任务已提交过一次，但没有收到服务器的答复，可能已经生效。请先查询任务中数码的去向，避免重复提交。',
    buttons: ['查询数码去向', '未生效，重新核验', '已生效，标记为已提交', '取消'],
  })

export const lookUp = (Code: string) => ToUrl('/pages/Collect/CodeCheck', { Code })

/** The code for which the servers refuse a submission, if it is one of its codes. */
export const refusedCode = ({ ResCode, ResData }: ServerFailure) =>
  ResCode === BAD_CODE ? (ResData as { Code?: string } | null)?.Code : undefined

/** Says why a check has failed, and offers to take out the code that it refuses. */
export async function tellRefusal(failure: unknown, removal?: Removal) {
  const code = failure instanceof ServerFailure && refusedCode(failure)
  if (code) await tellBadCode(code, failure.ResDesc, removal)
  else await tellFailure(failure)
}

async function tellBadCode(code: string, problem: string, removal?: Removal) {
  const collected = removal && (await masked('核验中...', () => collectedWith(code, removal.find)))
  const isInside = collected !== undefined && collected !== code
  const removeIt = isInside ? `删除 ${collected}` : '删除此码'
  vibration.long()
  say(problem)
  const way = await choose({
    title: '核验异常',
    message: isInside ? `${problem}\n此码随任务中的 ${collected} 一起提交` : problem,
    buttons: ['知道了', ...(collected ? [removeIt] : []), '去看看'],
    danger: removeIt,
  })
  if (way === '去看看') lookUp(code)
  if (way === removeIt && collected) await removal?.remove(collected)
}
