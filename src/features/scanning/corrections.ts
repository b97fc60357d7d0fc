import { computed, type Ref, shallowRef } from 'vue'
import { vibration } from '@/platform/vibration'
import { askTextOrScan, deliverScan, events, type TextQuestion, toast, usePage } from '@/screen'
import { alarm, refuseScan, ShowToast } from '@/utils/QLib/feedback'
import { mayDeleteCode } from './deletion'
import { refusePlace, tellRepeat } from './refusals'

/** What the next code is for, when it is not to be collected. */
export interface Detour {
  /** Says which code is wanted; empty while codes are collected. */
  prompt: Readonly<Ref<string>>
  end(): void
  /** Uses what was scanned as it stands; false when it is to be read as a code. */
  takeText?(text: string): boolean
  /** Uses a code; false when it is to be collected. */
  takeCode(code: string): Promise<boolean>
}

/**
 * Each asks for a code. The first button is for scanning it, the second gives up, the third takes what was
 * typed.
 */
interface CorrectionQuestions {
  delete: TextQuestion
  replace: TextQuestion
  unknownOldCode: TextQuestion
  /** Without it, the scan after that of the old code is taken unasked. */
  newCode?: TextQuestion
  knownNewCode: TextQuestion
}

/** Codes that were collected and may be corrected. */
export interface CollectedCodes<Row extends { Code: string }> {
  find(code: string): Promise<Row | null>
  /** Takes a code out, once the user agrees; false when it stays. */
  remove(code: Row): Promise<boolean>
  /** Why a code can't stand in for the old one. */
  refuseReplacement(code: string, old: Row): string | undefined
  replace(old: Row, code: string): Promise<unknown>
  questions?: CorrectionQuestions
  /** Spoken of a new code that is collected already, in place of the whole notice. */
  knownCodeSpeech?: string
  /** Why nothing can be corrected now. */
  refuseCorrection?(): string | undefined
}

type Correction<Row> = { kind: 'delete' } | { kind: 'replace'; old?: Row }

interface Corrections<Row = unknown> extends Detour {
  DeleteCodeAction(): unknown
  ReplaceCodeAction(): unknown
  /** Asks first. */
  DoDeleteCode(code: Row): Promise<void>
  /** Offers to take out a code that is scanned a second time. */
  tellRepeat(known: Row): Promise<void>
}

const forNewCode = {
  placeholder: '在此输入未采集的新码',
  buttons: ['扫描新码进行替换', '取消', '手动录入新码'],
}

const usualQuestions: CorrectionQuestions = {
  delete: {
    title: '数码删除操作',
    message: '您可以选择扫码删除，或者在下方手动录入数码信息进行删除操作',
    placeholder: '在此输入数码信息',
    buttons: ['扫码删除', '取消', '手动录入删除'],
  },
  replace: {
    title: '数码替换操作',
    message: '替换功能您需要扫码两次，第二次的新码会替换掉第一次的旧码！',
    placeholder: '在此输入旧码',
    buttons: ['扫描旧码替换', '取消', '手动录入旧码'],
  },
  unknownOldCode: {
    title: '替换操作旧码提示',
    message: '当前任务没有此码的扫描记录！',
    placeholder: '重新输入已采集的旧码',
    buttons: ['扫描旧码进行替换', '取消', '手动录入旧码'],
  },
  newCode: {
    title: '替换操作采集新码',
    message: '旧码扫描成功，接下来请扫描或录入未采集的新码！',
    ...forNewCode,
  },
  knownNewCode: {
    title: '替换操作新码提示',
    message: '此新码已存在任务扫码清单中，不可用于替换旧码！',
    ...forNewCode,
  },
}

/** Taking collected codes out of a task, and exchanging them for others. */
export function useCorrections<Row extends { Code: string }>(
  codes: CollectedCodes<Row>,
): Corrections<Row> {
  const page = usePage()
  const { questions = usualQuestions } = codes
  const correction = shallowRef<Correction<Row>>()
  const prompt = computed(() => {
    const current = correction.value
    if (!current) return ''
    if (current.kind === 'delete') return '下一个码将被删除'
    return current.old ? '请扫描新码' : '请扫描旧码'
  })

  /**
   * Asks for a code, to be scanned or typed, which then takes the road of every scan. False when the
   * user gives up.
   */
  async function askForCode(question: TextQuestion, next: Correction<Row>) {
    const answer = await askTextOrScan(question)
    if (!answer || ('button' in answer && answer.button === 1)) return false
    const isTyped = 'button' in answer && answer.button === 2
    if (isTyped && !answer.text) {
      ShowToast.bad('请输入有效的追溯码', 'tts')
      return true
    }
    correction.value = next
    if ('scanned' in answer) deliverScan(answer.scanned)
    else if (isTyped) deliverScan(answer.text)
    else {
      if (next.kind === 'replace' && !next.old) events.emit('tts', { txt: '请扫描旧码' })
      events.emit('StartScan', {})
    }
    return true
  }

  const end = () => {
    correction.value = undefined
  }

  function start(question: TextQuestion, next: Correction<Row>) {
    const refusal = codes.refuseCorrection?.()
    return refusal ? toast.bad(refusal) : askForCode(question, next)
  }

  const DeleteCodeAction = () => start(questions.delete, { kind: 'delete' })

  async function DoDeleteCode({ Code }: Row) {
    if (await mayDeleteCode()) await page.betweenScans(() => DeleteCode(Code))
  }

  async function DeleteCode(code: string) {
    const found = await codes.find(code)
    if (!found) await alarm('扫码提示', '当前任务没有扫描过此数码')
    else if (await codes.remove(found)) end()
  }

  const ReplaceCodeAction = () => start(questions.replace, { kind: 'replace' })

  async function takeOldCode(code: string) {
    const old = await codes.find(code)
    const isGoingOn = old ? await askForNewCode(old) : await askAgainForOldCode()
    if (!isGoingOn) end()
  }

  function askForNewCode(old: Row) {
    correction.value = { kind: 'replace', old }
    ShowToast.good('旧码扫描成功，接下来请扫描未录入的新码！', 'tts')
    return questions.newCode ? askForCode(questions.newCode, { kind: 'replace', old }) : true
  }

  function askAgainForOldCode() {
    events.emit('tts', { txt: '当前任务没有此码的扫描记录！' })
    return askForCode(questions.unknownOldCode, { kind: 'replace' })
  }

  async function replaceBy(code: string, old: Row) {
    if (await codes.find(code)) {
      const { knownNewCode } = questions
      vibration.long()
      events.emit('tts', { txt: codes.knownCodeSpeech ?? knownNewCode.message })
      const isGoingOn = await askForCode(knownNewCode, { kind: 'replace', old })
      if (!isGoingOn) end()
      return
    }
    const refusal = refusePlace(code) ?? codes.refuseReplacement(code, old)
    if (refusal) return refuseScan(refusal)
    await codes.replace(old, code)
    end()
    ShowToast.good('替换成功', 'tts')
  }

  return {
    prompt,
    end,
    DeleteCodeAction,
    DoDeleteCode,
    ReplaceCodeAction,
    async tellRepeat(known) {
      if (await tellRepeat()) await DoDeleteCode(known)
    },
    async takeCode(code) {
      const current = correction.value
      if (!current) return false
      if (current.kind === 'delete') await DeleteCode(code)
      else if (current.old) await replaceBy(code, current.old)
      else await takeOldCode(code)
      return true
    },
  }
}
