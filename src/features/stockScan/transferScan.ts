import { ref, watch } from 'vue'
import { type MixedCode, useMixedCodes } from '@/features/mixedScan/codes'
import { refuseEarlyScans, submitAndClose } from '@/features/scanning/actions'
import { confirmCodeDeletion } from '@/features/scanning/deletion'
import {
  confirmPalletToggle,
  isPallet,
  usePalletMarks,
  withPalletToggled,
} from '@/features/scanning/pallets'
import { confirmRepeatRemoval, type ScanWork } from '@/features/scanning/refusals'
import { agrees, events, toast, usePage } from '@/screen'
import { gatherUploads, useUploads } from '@/utils/files/uploads'
import { askToLeave } from '@/utils/forms/entry'
import { formatTime } from '@/utils/QLib/dates'
import { refuseScan, ShowToast } from '@/utils/QLib/feedback'
import { useReading } from '@/utils/servers/reading'
import { readUnanswered, unanswered } from '@/utils/TaskManager/requestNotes'
import type { WantedGoods } from './comparison'
import { submitTransfer } from './transferSubmission'
import { type TransferTask, transferCodeTable, transferTasks } from './transferTasks'

/** Scans goods for a transfer. Stores codes and fields at once, so that leaving just updates the lists. */
export function useTransferScan(load: false | (() => Promise<Partial<TransferTask>>)) {
  const page = usePage()
  refuseEarlyScans(page)
  const pallets = usePalletMarks()
  const codes = useMixedCodes<MixedCode>(() => transferCodeTable(task.value.TaskID))

  const initial: TransferTask = {
    TaskID: '',
    InStoreID: '',
    InStoreName: '',
    InWarehouseID: 0,
    InWarehouseName: '',
    CodeCount: 0,
    DocUrl: '',
    Remark: '',
    ThirdPartyBillNo: '',
    CreateTime: '',
  }
  const task = ref(initial)
  const reading = load
    ? useReading(load, (read) => {
        // Keep what was filled in since loading began, as it is stored already.
        if (!task.value.TaskID) task.value = { ...task.value, ...read }
      })
    : undefined
  const uploads = useUploads()
  gatherUploads(uploads)

  async function loadCodes() {
    await readUnanswered()
    await codes.load()
  }

  /** Returns why a task can't be changed: it was submitted, and may be booked. */
  const refusal = () =>
    unanswered.has(task.value.TaskID) ? '上次提交未收到答复，请再次提交以确认结果' : undefined

  function refuseChange() {
    const reason = refusal()
    if (reason) refuseScan(reason)
    return !!reason
  }

  watch(
    () => task.value.TaskID,
    () => page.betweenScans(loadCodes),
  )
  watch(task, store, { deep: true })

  async function store({ TaskID }: TransferTask) {
    if (!TaskID) return
    try {
      await transferTasks.edit(task.value)
    } catch (error) {
      toast.bad('保存失败')
      throw error
    }
  }

  /** Asks before pictures that aren't uploaded are lost. Everything else is stored. */
  const confirmLeaving = async () =>
    (await uploads.succeed()) ||
    agrees({
      message: '有图片未上传成功，离开后需重新添加',
      confirmText: '仍然离开',
      cancelText: '继续填写',
      danger: 'confirm',
      main: 'cancel',
    })

  async function leave() {
    if (await confirmLeaving()) page.close()
  }

  page.onBackPress(() => {
    if (!task.value.TaskID) return false
    leave()
    return true
  })

  // Closing the page deletes a task without codes.
  page.guardInput(
    () => codes.count.value === 0 && !!(task.value.DocUrl || task.value.ThirdPartyBillNo),
    () => askToLeave([], page.close),
  )

  // However the page closes: also after a submission without an answer.
  page.onUnload(() =>
    page.betweenScans(async () => {
      await transferTasks.removeEmpty(task.value)
      events.emit('LoadProductStorageScanTransferTask')
    }),
  )

  /** Stores a new task, which fails if the device is full. */
  async function create(created: TransferTask) {
    try {
      await transferTasks.store(created)
    } catch (error) {
      toast.bad('本机存储异常，任务未创建')
      throw error
    }
  }

  async function submit(wanted?: WantedGoods[]) {
    if (!(await uploads.succeed())) return
    await submitAndClose(page, task.value, async () => {
      const isDone = await submitTransfer(task.value, wanted)
      // The user may have deleted a code that the servers refused.
      if (!isDone) await loadCodes()
      return isDone
    })
  }

  function take(Code: string): ScanWork {
    if (!task.value.TaskID) return async () => '请选择调入库房'
    const row: MixedCode = { Code, Stack: pallets.stack(), CreateTime: formatTime(new Date()) }
    return async () => {
      const reason = refusal()
      if (reason) return reason
      const known = await codes.add(row)
      if (known) return void offerRemoval(known)
      ShowToast.good('扫描成功', 'tts')
    }
  }

  const offerRemoval = async (known: MixedCode) =>
    (await confirmRepeatRemoval(known)) && remove(known)

  async function remove({ Code }: MixedCode) {
    if (refuseChange() || !(await confirmCodeDeletion('您将从采集列表中删除此码'))) return
    await page.betweenScans(() => codes.remove(Code))
    ShowToast.good('删除成功', 'tts')
  }

  async function MarkStack(code: MixedCode) {
    if (refuseChange() || !(await confirmPalletToggle(code))) return
    await page.betweenScans(() => codes.change(withPalletToggled(code)))
    ShowToast(isPallet(code) ? '已取消托盘标记' : '托盘标记成功', 'tts')
  }

  return { task, reading, codes, pallets, create, submit, take, remove, MarkStack }
}
