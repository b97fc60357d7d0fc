import type { FinishedStep, StepName } from '@/records/produce'
import { events, toast, usePage } from '@/screen'
import type { EntryOptions } from '@/utils/forms/entry'
import { useForm } from '@/utils/forms/form'

interface StepIds {
  PlanID: string
  ProductID: string
  /** Only for a step that is done. */
  StepID: string
  isEdit: boolean
}

interface StepOptions<Fields> {
  /** Distinguishes this record from other attempts. */
  about?: (fields: Fields) => string
  load: (ids: StepIds) => Promise<Partial<Fields>>
  checks?: EntryOptions<Fields>['checks']
  confirm?: (fields: Fields) => boolean | Promise<boolean>
  files?: (keyof Fields)[]
  /** The step was recorded before and is being corrected. Corrections by others are kept. */
  isStored?: boolean
  save: (head: FinishedStep, fields: Fields) => Promise<unknown>
  /** Message once the step is done. */
  done: string
}

/** Records and finishes a step of a production plan, or shows what was recorded. */
export function useStep<Fields extends object>(
  StepName: StepName,
  initial: () => Fields,
  { about, load, save, done, isStored, ...options }: StepOptions<Fields & { StepRemark: string }>,
) {
  const { params } =
    usePage<
      Record<'PlanID' | 'PlanName' | 'ProductID' | 'StepIndex' | 'StepID' | 'Model', string>
    >()
  const { PlanID = '', ProductID = '', StepID = '' } = params
  const ids = { PlanID, ProductID, StepID, isEdit: params.Model !== 'View' }
  const form = useForm<Fields & { StepRemark: string }>(() => ({ ...initial(), StepRemark: '' }), {
    ...options,
    load: () => load(ids),
    latest: !!isStored && (() => load(ids)),
    about: (fields) => [params.PlanName, StepName, about?.(fields)].filter(Boolean).join(' '),
    isDecision: true,
    saving: '请求中...',
    save(fields) {
      const StepIndex = Number(params.StepIndex)
      const Remark = fields.StepRemark
      return save({ ProducePlanID: PlanID, StepIndex, StepName, Remark }, fields)
    },
    onSaved() {
      toast.good(done)
      events.emit('StepFinish')
    },
    listPage: '/pages/Produce/PlanInfo',
  })
  return { form, ...ids }
}
