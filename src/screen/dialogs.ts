import ChoiceDialog from './ChoiceDialog.vue'
import ColumnDialog from './ColumnDialog.vue'
import CountDialog from './CountDialog.vue'
import type { Outcome } from './feedback'
import OfferSheet from './OfferSheet.vue'
import { showView } from './views'

/** `dismissed`: closed by Back or together with its page, without a tap on any button. */
export type Answer = 'confirmed' | 'cancelled' | 'dismissed'

export interface Question {
  title?: string
  message: string
  confirmText?: string
  /** Empty: the dialog has a single button. */
  cancelText?: string
  /** The button that destroys something, shown in red. */
  danger?: 'confirm' | 'cancel'
  /** The button that most users will want; `confirm` when absent. */
  main?: 'confirm' | 'cancel'
  /** How it went. A notice that tells neither good nor bad has none. */
  tone?: Outcome
}

/** A question to the user. Only a tap on a button is an answer. */
export async function ask(question: Question): Promise<Answer> {
  return (await showView<Answer>(ChoiceDialog, question)) ?? 'dismissed'
}

/** Whether the user agrees to what is asked. */
export const agrees = async (question: Question) => (await ask(question)) === 'confirmed'

/** A notice with one button. The work behind it goes on however it is closed. */
export const tell = async (notice: Omit<Question, 'cancelText'>) =>
  void (await ask({ confirmText: '知道了', ...notice, cancelText: '' }))

export interface TextQuestion {
  title: string
  message: string
  /** Without a placeholder there is no text field. */
  placeholder?: string
  /** From top to bottom; a tap on any of them closes the dialog. */
  buttons: string[]
  /** The button that Enter presses. */
  enter?: number
  /** What is typed is a password. */
  secret?: boolean
  /** What is typed is a number, which a unit may follow. */
  isNumber?: boolean
  /** Says why a text can't be taken; the question stays open then. */
  refuse?: (text: string) => string | false | undefined
  /** Stores the text. When that fails, or gives `false`, the question stays open for another try. */
  save?: (text: string) => Promise<unknown>
}

export type TextAnswer = { button: number; text: string } | { scanned: string }

/** Asks for a text that is typed or scanned. Undefined when the dialog was closed without a button. */
export const askTextOrScan = (question: TextQuestion) =>
  showView<TextAnswer>(ColumnDialog, { ...question, takesScans: true })

/** Asks for a typed text, which may be empty. Undefined when the user gives it up. */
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
  /** Stands in the field at first. */
  start?: number
  /** Takes no decimals. */
  whole?: boolean
  /** Who types nothing leaves the count as it is, which the placeholder tells. */
  mayStay?: boolean
  /** Says why a count can't be taken; the question stays open then. */
  refuse?: (count: number) => string | false | undefined
}

/** Asks for a number of something, 0 or more. Undefined when the user gives it up. */
export const askCount = (question: CountQuestion) => showView<number>(CountDialog, question)

/** Lets the user choose among several ways to go on. Undefined when the dialog was closed without a button. */
export async function choose<Way extends string>(question: {
  title: string
  message: string
  /** From top to bottom. */
  buttons: Way[]
  /** The button that destroys something, shown in red. */
  danger?: NoInfer<Way>
  tone?: Outcome
}): Promise<Way | undefined> {
  const answer = await showView<{ button: number }>(ColumnDialog, question)
  return answer && question.buttons[answer.button]
}

const endings = new WeakSet<() => unknown>()

/** Marks what can't be undone, whatever it is called: it is offered in red. */
export function forGood(way: () => unknown) {
  endings.add(way)
  return way
}

/**
 * Offers what can be done with a record, and does what is chosen. A way that is `false` is shown and
 * can't be chosen; one that is undefined is left out.
 */
export async function offer(
  title: string,
  ways: Record<string, (() => unknown) | false | undefined>,
  /** In small letters below the ways that have one. */
  notes: Record<string, string> = {},
) {
  const names = Object.keys(ways).filter((name) => ways[name] !== undefined)
  const disabled = names.filter((name) => !ways[name])
  const final = names.filter((name) => endings.has(ways[name] as () => unknown))
  const chosen = await showView<string>(OfferSheet, { title, ways: names, disabled, final, notes })
  const way = chosen !== undefined && ways[chosen]
  if (way) await way()
}
