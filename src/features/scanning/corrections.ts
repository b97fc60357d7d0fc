import { computed, type Ref, shallowReactive, shallowRef } from 'vue'
import { vibration } from '@/platform/vibration'
import { askTextOrScan, events, type TextQuestion, toast, usePage } from '@/screen'
import { passOnScan, ShowToast, say } from '@/utils/QLib/feedback'
import { forgetUntakenCode, passOnTyped, untakenCode } from './actions'
import { confirmCodeDeletion } from './deletion'
import { confirmRepeatRemoval, placeRefusal, type ScanWork, tellRefusal } from './refusals'

/** Uses the next code for something other than collecting it, such as deleting it. */
export interface ScanInterceptor {
  /** Tells the user which code to scan; empty while codes are collected. */
  prompt: Readonly<Ref<string>>
  end(): void
  /** Uses the scanned text as it is. Returns false if it is to be read as a code. */
  takeText?(text: string): boolean
  /** Uses a scanned code, if one is wanted. Calls `collect` if it isn't any more when its turn has come. */
  takeCode?(code: string, collect: ScanWork): ScanWork | undefined
}

/**
 * Each question asks for a code. Its buttons are, in this order: scan the code, cancel, take the typed one.
 */
interface CorrectionQuestions {
  delete: TextQuestion
  replace: TextQuestion
  unknownOldCode: TextQuestion
  /** Asks for the new code. If absent, the next scan after the old code is the new one. */
  newCode?: TextQuestion
  knownNewCode: TextQuestion
}

/** The collected codes of a screen, and how they are corrected. */
export interface CollectedCodes<Row extends { Code: string }> {
  find(code: string): Promise<Row | null>
  /** Removes a code if the user agrees. Returns false if it stays. */
  remove(code: Row): Promise<boolean>
  /** Returns why a code can't replace the old one. */
  replacementRefusal(code: string, old: Row): string | undefined
  replace(old: Row, code: string): Promise<unknown>
  questions?: CorrectionQuestions
  /** Spoken if the new code is collected already, in place of the whole notice. */
  knownCodeSpeech?: string
  /** Returns why nothing can be corrected now. */
  correctionRefusal?(): string | undefined
}

interface Correction<Row> {
  kind: 'delete' | 'replace'
  /** The code to be replaced, once it has been scanned. */
  old?: Row
  /** How many codes were scanned for this correction and wait for their turn. */
  waiting: number
  isDone: boolean
}

interface Corrections<Row = unknown> extends ScanInterceptor {
  DeleteCodeAction(): unknown
  ReplaceCodeAction(): unknown
  DoDeleteCode(code: Row): Promise<void>
  /** Offers to remove a code that was scanned a second time. */
  offerRemoval(known: Row): Promise<void>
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
    // Not with the old code, which is just being taken.
    start: '',
    ...forNewCode,
  },
  knownNewCode: {
    title: '替换操作新码提示',
    message: '此新码已存在任务扫码清单中，不可用于替换旧码！',
    ...forNewCode,
  },
}

/** Lets users remove collected codes from a task, and replace them with others. */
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
   * Asks for a code to be scanned or typed, and delivers it like any scan. Returns false if the user cancels.
   */
  async function askForCode(question: TextQuestion, next: Correction<Row>) {
    const answer = await askTextOrScan({ start: untakenCode(), enter: 2, ...question })
    if (!answer || ('button' in answer && answer.button === 1)) return false
    const isTyped = 'button' in answer && answer.button === 2
    if (isTyped && !answer.text) {
      ShowToast.bad('请输入有效的追溯码', 'tts')
      return true
    }
    correction.value = next
    if ('scanned' in answer) passOnScan(answer.scanned)
    else if (isTyped) passOnTyped(answer.text)
    else {
      if (next.kind === 'replace' && !next.old) say('请扫描旧码')
      events.emit('StartScan', {})
    }
    return true
  }

  /** Asks the next question. Its answer may be a scan, so the work of a scan must not await this. */
  async function askNext(question: TextQuestion, current: Correction<Row>) {
    if (!(await askForCode(question, current))) finish(current)
  }

  const end = () => {
    correction.value = undefined
    forgetUntakenCode()
  }

  function finish(current: Correction<Row>) {
    current.isDone = true
    if (current === correction.value) end()
  }

  function start(question: TextQuestion, kind: Correction<Row>['kind']) {
    const refusal = codes.correctionRefusal?.()
    if (refusal) return toast.bad(refusal)
    // One tap would delete a code that was typed to be collected.
    if (!correction.value) forgetUntakenCode()
    return askForCode(question, shallowReactive({ kind, waiting: 0, isDone: false }))
  }

  async function DoDeleteCode({ Code }: Row) {
    if (!(await confirmCodeDeletion())) return
    const refusal = await page.betweenScans(() => DeleteCode(Code, correction.value))
    if (refusal) tellRefusal(refusal, Code, false)
  }

  async function DeleteCode(code: string, current?: Correction<Row>) {
    const found = await codes.find(code)
    if (!found) return { title: '扫码提示', message: '当前任务没有扫描过此数码' }
    if ((await codes.remove(found)) && current) finish(current)
  }

  async function takeOldCode(code: string, current: Correction<Row>) {
    const old = await codes.find(code)
    if (old) {
      current.old = old
      ShowToast.good('旧码扫描成功，接下来请扫描未录入的新码！', 'tts')
      if (questions.newCode && !current.waiting) askNext(questions.newCode, current)
      return
    }
    const refusal = '当前任务没有此码的扫描记录！'
    if (current.waiting) return refusal
    say(refusal)
    askNext(questions.unknownOldCode, current)
  }

  async function replaceBy(code: string, old: Row, current: Correction<Row>) {
    if (await codes.find(code)) {
      const { knownNewCode } = questions
      if (current.waiting) return knownNewCode.message
      vibration.long()
      say(codes.knownCodeSpeech ?? knownNewCode.message)
      askNext(knownNewCode, current)
      return
    }
    const refusal = placeRefusal(code) ?? codes.replacementRefusal(code, old)
    if (refusal) return refusal
    await codes.replace(old, code)
    finish(current)
    ShowToast.good('替换成功', 'tts')
  }

  return {
    prompt,
    end,
    DeleteCodeAction: () => start(questions.delete, 'delete'),
    DoDeleteCode,
    ReplaceCodeAction: () => start(questions.replace, 'replace'),
    async offerRemoval(known) {
      if (await confirmRepeatRemoval(known)) await DoDeleteCode(known)
    },
    takeCode(code, collect) {
      const current = correction.value
      if (!current) return undefined
      current.waiting++
      return async () => {
        current.waiting--
        // An earlier code has ended the correction.
        if (current.isDone) return collect()
        if (current.kind === 'delete') return DeleteCode(code, current)
        return current.old ? replaceBy(code, current.old, current) : takeOldCode(code, current)
      }
    },
  }
}
