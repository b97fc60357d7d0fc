import type { PlanProgress, PlanStep, StepName } from '@/records/produce'
import { agrees, masked, tell, toast } from '@/screen'
import { ToUrl } from '@/utils/navigation'
import { IsSelfOrg } from '@/utils/organisations'
import { nameOf } from './plans'

/** The pages that record a step, and their `Model` while it is open. */
const recorded: Partial<Record<StepName, [page: string, model: string]>> = {
  生产: ['/pages/Produce/PlanActions', 'Edit'],
  包装: ['/pages/Produce/PlanPack', 'Edit'],
  核验入库: ['/pages/Produce/PlanVerify', 'Edit'],
  质检: ['/pages/Produce/PlanChecking', 'Create'],
}

/** Returns the first step that is still to be done. */
export const currentStep = (steps: PlanStep[]) => steps.find(({ Status }) => Status !== 1)

/** Returns the steps before this one that aren't done yet. */
const missingBefore = ({ PlanSteps }: PlanProgress, { StepIndex }: PlanStep) =>
  PlanSteps.filter((other) => other.StepIndex < StepIndex && other.Status === 0)

/** Materials can be picked until the plan is verified, even if its codes have already been collected. */
function openPicking(plan: PlanProgress, isDone: boolean) {
  const query = { PlanID: plan.ProducePlanID, PlanName: nameOf(plan) }
  if (isDone) return ToUrl('/pages/Produce/PlanPickingLog', query)
  const isVerified = plan.PlanSteps.some(
    (step) => step.StepName === '核验入库' && step.Status === 1,
  )
  return IsSelfOrg(plan.StoreID) && !isVerified && ToUrl('/pages/Produce/PlanPicking', query)
}

/** Warns if earlier steps are missing, as a verified plan takes nothing more from stock. */
function confirmVerification(missing: PlanStep[]) {
  const lost = missing.filter(({ StepName }) => StepName !== '质检')
  const names = lost.map(({ StepName }) => `【${StepName}】`).join('')
  const message = `${names}尚未完成，核验入库后不能再补录`
  return !lost.length || agrees({ message, confirmText: '仍然核验', main: 'cancel' })
}

/** Shows what was recorded for a step, or lets the user record it when it is its turn. */
export async function openStep(
  plan: PlanProgress,
  step: PlanStep,
  latest: () => Promise<PlanProgress | undefined>,
) {
  const { ProducePlanID: PlanID, ProductID } = plan
  const { StepName, StepIndex, StepID, ActionTime } = step
  const isDone = step.Status === 1
  const PlanName = nameOf(plan)
  if (StepName === '创建') return toast(`创建时间：${ActionTime}`)
  if (StepName === '领料') return openPicking(plan, isDone)
  if (!isDone) {
    if (!IsSelfOrg(plan.StoreID)) return
    let missing = missingBefore(plan, step)
    // Read the plan again, as this user or a colleague may have done them since.
    if (missing.length) missing = missingBefore((await masked('请求中...', latest)) ?? plan, step)
    const before = missing.find((other) => other.StepIndex === StepIndex - 1)
    if (before) {
      const message = `请先完成上一步【${before.StepName}】操作！`
      return tell({ tone: 'bad', message, confirmText: '确定' })
    }
    if (StepName === '核验入库' && !(await confirmVerification(missing))) return
  }
  if (StepName === '设备传码')
    return tell(
      isDone ? { tone: 'good', message: '设备已采集上传！' } : { message: '等待设备采集上传中..' },
    )
  const [page, model] = recorded[StepName] ?? []
  if (!page || !model) return
  const Model = isDone ? 'View' : model
  return ToUrl(page, { PlanID, ProductID, StepIndex, StepID, Model, PlanName })
}
