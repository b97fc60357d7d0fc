import { ref } from 'vue'
import { vibration } from '@/platform/vibration'
import { ask, askText, deliverScan, events, type TextQuestion, tell, usePage } from '@/screen'
import { ShowToast } from '@/utils/QLib/feedback'
import type { CollectedCode, Collection } from './collection'

/** What the next code is for, when it is not to be collected. */
type Correction = { kind: 'delete' } | { kind: 'replace'; old?: CollectedCode }

const newCodeQuestion = {
  placeholder: '在此输入未采集的新码',
  buttons: ['扫描新码进行替换', '取消', '手动录入新码'],
}

/** Taking collected codes out of a task, and exchanging them for others. */
export function useCorrections(collection: Collection) {
  const page = usePage()
  const correction = ref<Correction>()

  /**
   * Asks for a code, to be scanned or typed, which then takes the road of every scan. False when the
   * user gives up.
   */
  async function askForCode(question: Omit<TextQuestion, 'takesScans'>, next: Correction) {
    const answer = await askText({ ...question, takesScans: true })
    if (!answer || ('button' in answer && answer.button === 1)) return false
    const isTyped = 'button' in answer && answer.button === 2
    if (isTyped && !answer.text.trim()) {
      ShowToast('请输入有效的追溯码', 'tts')
      return true
    }
    correction.value = next
    if ('scanned' in answer) deliverScan(answer.scanned)
    else if (isTyped) deliverScan(answer.text)
    else events.emit('StartScan', {})
    return true
  }

  const end = () => {
    correction.value = undefined
  }

  const DeleteCodeAction = () =>
    askForCode(
      {
        title: '数码删除操作',
        message: '您可以选择扫码删除，或者在下方手动录入数码信息进行删除操作',
        placeholder: '在此输入数码信息',
        buttons: ['扫码删除', '取消', '手动录入删除'],
      },
      { kind: 'delete' },
    )

  async function DoDeleteCode(code: CollectedCode) {
    vibration.long()
    const answer = await ask({
      title: '重要提示',
      message: '您将删除此数码！！！',
      cancelText: '确定删除',
      confirmText: '取消操作',
      danger: 'cancel',
    })
    if (answer === 'cancelled') await page.betweenScans(() => DeleteCode(code.Code))
  }

  async function DeleteCode(code: string) {
    const found = await collection.find(code)
    if (found) {
      if (await collection.remove(found)) end()
      return
    }
    const message = '当前任务没有扫描过此数码'
    vibration.long()
    events.emit('tts', { txt: message })
    await tell({ title: '扫码提示', message })
  }

  const ReplaceCodeAction = () =>
    askForCode(
      {
        title: '数码替换操作',
        message: '替换功能您需要扫码两次，第二次的新码会替换掉第一次的旧码！',
        placeholder: '在此输入旧码',
        buttons: ['扫描旧码替换', '取消', '手动录入旧码'],
      },
      { kind: 'replace' },
    )

  async function takeOldCode(code: string) {
    const old = await collection.find(code)
    const isGoingOn = old ? await askForNewCode(old) : await askAgainForOldCode()
    if (!isGoingOn) end()
  }

  function askForNewCode(old: CollectedCode) {
    correction.value = { kind: 'replace', old }
    ShowToast('旧码扫描成功，接下来请扫描未录入的新码！', 'tts')
    return askForCode(
      {
        title: '替换操作采集新码',
        message: '旧码扫描成功，接下来请扫描或录入未采集的新码！',
        ...newCodeQuestion,
      },
      { kind: 'replace', old },
    )
  }

  function askAgainForOldCode() {
    events.emit('tts', { txt: '当前任务没有此码的扫描记录！' })
    return askForCode(
      {
        title: '替换操作旧码提示',
        message: '当前任务没有此码的扫描记录！',
        placeholder: '重新输入已采集的旧码',
        buttons: ['扫描旧码进行替换', '取消', '手动录入旧码'],
      },
      { kind: 'replace' },
    )
  }

  async function replaceBy(code: string, old: CollectedCode) {
    vibration.long()
    if (await collection.find(code)) {
      events.emit('tts', { txt: '此码不可用于替换！' })
      const isGoingOn = await askForCode(
        {
          title: '替换操作新码提示',
          message: '此新码已存在任务扫码清单中，不可用于替换旧码！',
          ...newCodeQuestion,
        },
        { kind: 'replace', old },
      )
      if (!isGoingOn) end()
      return
    }
    const refusal = collection.refuseReplacement(code, old)
    if (refusal) return ShowToast(refusal, 'tts')
    await collection.replace(old, code)
    end()
    ShowToast('替换成功', 'tts')
  }

  return {
    correction,
    end,
    DeleteCodeAction,
    DoDeleteCode,
    ReplaceCodeAction,

    /** Uses a code for the correction under way; false when there is none. */
    async takeCode(code: string): Promise<boolean> {
      const current = correction.value
      if (!current) return false
      if (current.kind === 'delete') await DeleteCode(code)
      else if (current.old) await replaceBy(code, current.old)
      else await takeOldCode(code)
      return true
    },
  }
}
