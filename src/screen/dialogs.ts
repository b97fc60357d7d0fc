import ChoiceDialog from './ChoiceDialog.vue'
import ColumnDialog from './ColumnDialog.vue'
import CountDialog from './CountDialog.vue'
import type { Outcome } from './feedback'
import OfferSheet from './OfferSheet.vue'
import { frontPage } from './pageStack'
import { showView } from './views'

/** `dismissed`: closed by Back or together with its page, without a tap on any button. */
export type Answer = 'confirmed' | 'cancelled' | 'dismissed'

export interface Question {
  title?: string
  message: string
  confirmText?: string
  /** If empty, the dialog has a single button. */
  cancelText?: string
  /** The button that destroys something, shown in red. */
  danger?: 'confirm' | 'cancel'
  /** The button that most users will want; `confirm` by default. */
  main?: 'confirm' | 'cancel' | 'none'
  /** Whether a notice reports a success or a failure; absent if neither. */
  tone?: Outcome
}

/** Asks the user a question. Only a tap on a button is an answer. */
export async function ask(question: Question): Promise<Answer> {
  return (await showView<Answer>(ChoiceDialog, question)) ?? 'dismissed'
}

/** Asks the user a question, and returns whether they confirm it. */
export const agrees = async (question: Question) => (await ask(question)) === 'confirmed'

/** Shows a notice with one button. Resolves however it is closed. */
export const tell = async (notice: Omit<Question, 'cancelText'>) =>
  void (await ask({ confirmText: '知道了', ...notice, cancelText: '' }))

/** Whether the dialog in front reports a failure. */
export function isFailureShown(): boolean {
  const [top] = frontPage.value?.views.slice(-1) ?? []
  return (top?.props as Partial<Question> | undefined)?.tone === 'bad'
}

export interface TextQuestion {
  title: string
  message: string
  /** If absent, there is no text field. */
  placeholder?: string
  start?: string
  /** From top to bottom; a tap on any of them closes the dialog. */
  buttons: string[]
  tone?: Outcome
  /** Index of the button that Enter presses. */
  enter?: number
  /** The text is a password. */
  secret?: boolean
  /** The text is a number, which a unit may follow. */
  isNumber?: boolean
  /** Returns why a text is refused, which keeps the dialog open. */
  refuse?: (text: string) => string | false | undefined
  /** Saves the text. If that fails or returns `false`, the dialog stays open for another try. */
  save?: (text: string) => Promise<unknown>
}

export type TextAnswer = { button: number; text: string } | { scanned: string }

/** Asks for a text to be typed or scanned. Undefined if the dialog is closed without a button. */
export const askTextOrScan = (question: TextQuestion) =>
  showView<TextAnswer>(ColumnDialog, { ...question, takesScans: true })

/** Asks for a typed text, which may be empty. Undefined if the user cancels. */
export async function askText({
  confirmText,
  ...question
}: Omit<TextQuestion, 'buttons'> & { confirmText: string }): Promise<string | undefined> {
  const props = { ...question, buttons: [confirmText, '取消'] }
  const answer = await showView<{ button: number; text: string }>(ColumnDialog, props)
  return answer?.button === 0 ? answer.text : undefined
}

export interface CountQuestion {
  title: string
  message?: string
  placeholder?: string
  unit?: string
  start?: number
  /** Refuses decimals. */
  whole?: boolean
  /** An empty field leaves the count as it is. The placeholder should say so. */
  mayStay?: boolean
  /** Message if something else is typed. */
  notNumber?: string
  /** Returns why a count is refused, which keeps the dialog open. */
  refuse?: (count: number) => string | false | undefined
  /** Saves the count. If that fails, the dialog stays open for another try. */
  save?: (count: number) => Promise<unknown>
}

/** Asks for a count, 0 or more. Undefined if the user cancels. */
export const askCount = (question: CountQuestion) => showView<number>(CountDialog, question)

/** Lets the user choose how to go on. Undefined if the dialog is closed without a button. */
export async function choose<Way extends string>(question: {
  title: string
  message: string
  /** From top to bottom. */
  buttons: Way[]
  danger?: NoInfer<Way>
  tone?: Outcome
}): Promise<Way | undefined> {
  const answer = await showView<{ button: number }>(ColumnDialog, question)
  return answer && question.buttons[answer.button]
}

const markedActions = new WeakSet<() => unknown>()

/** Marks an action that can't be undone, whatever its name, so that `offer` shows it in red. */
export function irreversible(action: () => unknown) {
  markedActions.add(action)
  return action
}

/**
 * Offers actions by name, and runs the chosen one. Those that are `false` are shown disabled, undefined ones
 * are left out.
 */
export async function offer(
  title: string,
  actions: Record<string, (() => unknown) | false | undefined>,
  /** Small texts below the actions, by name. */
  notes: Record<string, string> = {},
) {
  const names = Object.keys(actions).filter((name) => actions[name] !== undefined)
  const disabled = names.filter((name) => !actions[name])
  const irreversibleActions = names.filter((name) =>
    markedActions.has(actions[name] as () => unknown),
  )
  const chosen = await showView<string>(OfferSheet, {
    title,
    actions: names,
    disabled,
    irreversibleActions,
    notes,
  })
  const action = chosen !== undefined && actions[chosen]
  if (action) await action()
}
