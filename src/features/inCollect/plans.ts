import { pendingReleases } from '@/features/scanning/pendingReleases'
import { takeTask } from '@/features/scanning/taking'
import { storage } from '@/platform/storage'
import type { Request } from '@/records'
import type { ProduceTask } from '@/records/collect'
import type { CodeType } from '@/records/device'
import { agrees, events } from '@/screen'
import { store } from '@/store'
import { SqlHelper, sql } from '@/utils/device/SqlHelper'
import { type InCollectTask, TaskStatus, TaskType } from '@/utils/device/taskTables'
import { userOf } from '@/utils/device/userDatabase'
import { ShowToast } from '@/utils/QLib/feedback'
import { asReceived } from '@/utils/servers/replies'
import { noFeedback, Post, ServerFailure } from '@/utils/servers/request'
import { joinNames } from '@/utils/TaskManager/fulfilment'
import { CalcCodeCount, type LevelCount } from './levels'
import { replaceSubmitted } from './tasks'

const unfinishedTaskQuery = (PlanID: string) =>
  sql`SELECT TaskID FROM InCollectTask
    WHERE TaskID = ${PlanID} AND Status = ${TaskStatus.unfinished}`

/** Whether this user is already collecting for a plan. */
export const isCollecting = async (PlanID: string) =>
  (await SqlHelper.QuerySqlFirst(unfinishedTaskQuery(PlanID))) !== null

/** Asks whether to continue a plan that was submitted in part. The next task replaces the submitted one. */
export async function confirmContinuing(PlanID: string): Promise<boolean> {
  if (await isCollecting(PlanID)) {
    ShowToast.bad('此任务已同步过', 'tts')
    return false
  }
  const submitted = await SqlHelper.QuerySqlScalar<number>(
    sql`SELECT ReallyCollectCount FROM InCollectTask WHERE TaskID = ${PlanID}`,
  )
  if (submitted === null) return true
  return agrees({
    title: '此任务已同步过',
    message: `本机已为此计划提交${submitted}码。\n继续采集剩余产品，将清除本机的这条已完成记录`,
    confirmText: '继续采集',
  })
}

/**
 * Asks before users collect for a plan that others on this device are also working on. They can't see the
 * others' codes, and any that they scan again will be refused on submission.
 */
export async function confirmSharedPlan(PlanID: string): Promise<boolean> {
  const users = await SqlHelper.UsersWith(unfinishedTaskQuery(PlanID))
  if (users.length === 0) return true
  const names = joinNames(users.map(userOf)) || '其他用户'
  return agrees({
    title: '他人正在采集',
    message: `${names}在本机为此计划采集的数码尚未提交。\n已扫过的产品请勿重复扫描，请先与其核对！\n使用托盘时，请另起新托盘，勿续装其未满的托盘。`,
    confirmText: '继续同步',
  })
}

/** Converts a production plan to a task. Undefined if the plan lacks the number of codes. */
export function taskOf(plan: ProduceTask, CodeType: CodeType): InCollectTask | undefined {
  const counts = codeCounts(plan, CodeType)
  return (
    counts && {
      TaskID: plan.PlanID,
      CreateTime: asReceived(plan).CreateTime,
      BatchNo: plan.BatchNo,
      ProductNum: plan.ProductNum,
      ProductName: plan.ProductName,
      ProductBrand: plan.ProductBrand,
      ProductID: plan.ProductID,
      ProductPackageNum: plan.ProductPackageNum,
      ProductPackage: plan.ProductPackage,
      ProductPackageID: plan.ProductPackageID,
      ProductPackageRatio: plan.ProductPackageRatio ?? '',
      PackageUnit: plan.PackageUnit,
      Factory: plan.Factory ?? '',
      FactoryID: plan.FactoryID ?? '',
      Pipeline: plan.Pipeline ?? '',
      PipelineID: plan.PipelineID ?? '',
      Warehouse: plan.Warehouse ?? '',
      WarehouseID: plan.WarehouseID ?? '',
      CollectCount: plan.CollectCount ?? 0,
      ReallyCollectCount: 0,
      ...counts,
      Status: TaskStatus.unfinished,
      Type: TaskType.fromServer,
      CodeType,
      IsUseStack: plan.IsUseStack || 0,
    }
  )
}

/** Calculates the codes from the package and the planned count. Otherwise uses the server's figures. */
function codeCounts(plan: ProduceTask, CodeType: CodeType) {
  const { ProductPackageRatio, CollectCount, LevelRatio, LevelCounts, TotalCount } = plan
  if (ProductPackageRatio && CollectCount) {
    const { levels, ...counts } = CalcCodeCount({ ProductPackageRatio, CollectCount, CodeType })
    return { ...counts, LevelCounts: JSON.stringify(levels) }
  }
  if (!LevelRatio || !LevelCounts || !TotalCount) return undefined
  const [top]: LevelCount[] = JSON.parse(LevelCounts)
  return { LevelRatio, LevelCounts, TotalCount: CodeType === '套标签码' ? top.Count : TotalCount }
}

const markFor = (PlanID: string) => ({ PlanID, DeviceID: store.DeviceInfo.deviceId ?? '' })

/** Marks a plan as taken by this device. Returns why the servers refuse, or undefined if they don't. */
async function reservePlan(PlanID: string): Promise<string | undefined> {
  try {
    await Post('/api/collect/TaskMarkSync', markFor(PlanID), noFeedback)
  } catch (failure) {
    if (failure instanceof ServerFailure && failure.isRefusal) return failure.ResDesc
    throw failure
  }
}

const lossesKey = () => `${store.StoreInfo?.StoreID}_LostPlans`

/** Why other devices have plans for which someone still collects on this one, by plan id. */
export const lostPlanReasons = () => storage.get<Record<string, string>>(lossesKey()) ?? {}

const noteLoss = (PlanID: string, loss?: string) =>
  storage.set(lossesKey(), { ...lostPlanReasons(), [PlanID]: loss })

/** Releases a plan for other devices, unless a colleague still collects for it on this one. */
async function releasePlan(mark: Request<'/api/collect/TaskCancleMarkSync'>) {
  const { PlanID } = mark
  const colleagues = await SqlHelper.UsersWith(unfinishedTaskQuery(PlanID))
  noteLoss(PlanID, colleagues.length > 0 ? await reservePlan(PlanID) : undefined)
  if (colleagues.length === 0) await Post('/api/collect/TaskCancleMarkSync', mark, noFeedback)
}

export const pendingPlanReleases = pendingReleases('plans', (PlanID) => releasePlan({ PlanID }))

// The servers release a plan when part of it is submitted, but colleagues may still collect for it here.
events.on('SubmitInCollectd', async ({ TaskID }) => {
  const colleagues = await SqlHelper.UsersWith(unfinishedTaskQuery(TaskID))
  if (colleagues.length > 0) await pendingPlanReleases.addQuietly(TaskID)
})

/** Marks a plan as taken by this device and stores its task. Returns whether both succeeded. */
export async function takePlan(task: InCollectTask): Promise<boolean> {
  const { TaskID: PlanID } = task
  const mark = markFor(PlanID)
  await pendingPlanReleases.cancel(PlanID)
  return takeTask({
    async reserve() {
      await Post('/api/collect/TaskMarkSync', mark)
      noteLoss(PlanID)
    },
    store: () => replaceSubmitted(task),
    isOnDevice: () => isCollecting(PlanID),
    release: () => releasePlan(mark).catch(() => pendingPlanReleases.add(PlanID)),
  })
}
