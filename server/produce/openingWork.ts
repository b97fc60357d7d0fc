import dayjs from 'dayjs'
import type { Path, Reply, Request } from '../../src/records'
import type { StepName } from '../../src/records/produce'
import { withClockAt } from '../clock'
import { productWarehouses, warehouses } from '../company/places'
import { type Plan, plans } from '../company/plans'
import { staff } from '../company/staff'
import type { MemberContext } from '../handlers'
import { pickingLists, sortPast } from '../stock/pickings'
import { worldState } from '../world'
import { ownReport } from './detections'
import { produce } from './operations'

/** Number of finished steps of some plans, which are identified by product and type. */
const progress: [ProductID: string, PlanType: Plan['PlanType'], steps: number][] = [
  ['P1001', 1, 4],
  ['P1002', 0, 1],
  ['P1007', 0, 2],
  ['P1010', 0, 4],
  ['P1003', 0, 5],
]

const MINUTES_A_STEP = 45

const operations = { ...pickingLists, ...produce }

/** Works off some steps of the opening plans, through the same operations as the app. */
worldState('openingWork', (world) => {
  const by = (role: string) => {
    const [member] = staff(world).filter(({ RoleNames }) => RoleNames === role)
    const context: MemberContext = { world, member, device: '', origin: '' }
    return <P extends Path>(path: P, request: Request<P>) =>
      (operations[path] as (request: Request<P>, context: MemberContext) => Reply<P>)(
        request,
        context,
      )
  }
  const post = by('生产')

  function pick({ ProducePlanID }: Plan) {
    const taken = { ProducePlanID, DeductionModel: 'CreateTime', OutItemJson: '' } as const
    const lines = post('/api/produce/CheckPicking', { ProducePlanID })
    post(
      '/api/produce/ProducePlanPicking',
      lines.map((line) => ({ ...line, ...taken, RecommendAcount: line.PickingCount })),
    )
  }

  function produceAll({ ProducePlanID, ProductID, PipelineID, PipelineName }: Plan) {
    const line = { ProducePlanID, PipelineID: String(PipelineID), PipelineName, FormulaRemark: '' }
    for (const { StepID } of post('/api/Produce/QueryProduceFormulaSteps', { ProductID })) {
      const step = { ProducePlanID, FormulaStepID: StepID }
      const items = post('/api/produce/QueryProduceStepFormula', step)
      const fed = items.map((item) => ({ ...item, ...line, StepCount: item.PickingCount }))
      if (fed.length) post('/api/produce/SaveProducePlanFormulas', fed)
    }
    post('/api/Produce/SavePlanProduceOverStep', finished(ProducePlanID, '生产'))
  }

  const finished = (ProducePlanID: string, StepName: StepName) => ({
    ProducePlanID,
    StepName,
    StepIndex: 0,
    Remark: '',
  })

  function packAll({ ProducePlanID }: Plan) {
    const query = { ProducePlanID, ItemType: '包材' }
    const used = post('/api/produce/QueryProducePlanPickings', query).ArrayData
    const JsonContent = JSON.stringify(
      used.map((item) => ({ ...item, UsedCount: item.PickingCount })),
    )
    post('/api/Produce/SavePlanPackage', { ...finished(ProducePlanID, '包装'), JsonContent })
  }

  const check = ({ ProducePlanID, BatchNo, CreateTime }: Plan) =>
    by('质检')('/api/produce/SaveProduceDetection', {
      ...finished(ProducePlanID, '质检'),
      ...ownReport(BatchNo, CreateTime),
      DetectionID: 0,
    })

  function verify({ ProducePlanID, PlanWeight }: Plan) {
    const [store] = productWarehouses(world)
    const [keeping] = warehouses(world).filter(({ Type }) => Type === '留样库')
    by('仓管')('/api/produce/SavePlanCheck', {
      ...finished(ProducePlanID, '核验入库'),
      OutRecordType: 'Input',
      PlanRealOutPut: PlanWeight,
      Warehouse: store.Name,
      WarehouseID: store.ID,
      RetentionCount: 500,
      RetentionUnit: 'g',
      RetentionExpireMonth: 6,
      RetentionWarehouse: keeping.Name,
      RetentionWarehouseID: keeping.ID,
      GiveBackModel: '',
      JsonContent: '[]',
    })
  }

  for (const [ProductID, PlanType, steps] of progress) {
    const [plan] = plans(world).filter(
      (one) => one.ProductID === ProductID && one.PlanType === PlanType,
    )
    const work = [pick, produceAll, packAll, check, verify].slice(0, steps)
    for (const [index, record] of work.entries()) {
      const time = dayjs(plan.CreateTime).add((index + 1) * MINUTES_A_STEP, 'minute')
      withClockAt(time.format('YYYY-MM-DD HH:mm:ss'), () => record(plan))
    }
  }
  sortPast(world)
})
