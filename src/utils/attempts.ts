import { storage } from '@/platform/storage'
import { choose, type PageParams } from '@/screen'
import { store } from '@/store'
import { watchForNetwork } from './connection'
import { formatDate } from './QLib/dates'
import { randomId } from './randomId'
import { ServerFailure } from './request'

/** Said when more was added after what took effect. */
export const restIsLeft = '上次提交之后新增的内容尚未提交，请继续提交'

/** Said when what was changed after it took effect can't be sent any more. */
export const changeIsLost = '上次提交已生效，之后的修改没有保存'

/** Which form has sent something: that of another record is another one. */
export interface Sender {
  form: string
  params: PageParams
}

/** What was sent, as the device remembers it until its end is known. */
interface Note extends Sender {
  id: string
  time: number
  /** What tells it from others, such as customer and amount; never a secret. */
  about: string
}

const KEPT = 50
const key = () => `${store.StoreInfo?.StoreID}_Attempts`
const readNotes = () => storage.get<Note[]>(key()) ?? []
const keep = (notes: Note[]) => storage.set(key(), notes.slice(-KEPT))

const forget = (ids: string[]) => keep(readNotes().filter(({ id }) => !ids.includes(id)))

/** Records are named by numbers and ids; what else is given only tells where the user has come from. */
export const idsIn = (given: object): PageParams =>
  Object.fromEntries(
    Object.entries(given)
      .filter(([name, value]) => /(no|id)$/i.test(name) && value)
      .map(([name, value]) => [name, String(value)]),
  )

const isSameRecord = (one: PageParams, other: PageParams) =>
  Object.entries(idsIn(one)).every(([name, id]) => id === (other[name] ?? id))

const isFrom =
  ({ form, params }: Sender) =>
  (note: Note) =>
    note.form === form && isSameRecord(note.params, params)

const noteText = ({ time, about }: Pick<Note, 'time' | 'about'>) =>
  `${formatDate(time, 'M月D日 HH:mm')} ${about}`.trim()

interface Question<Booked extends string, Open extends string> {
  notes: Pick<Note, 'time' | 'about'>[]
  /** Shows where the submissions would have left their traces. */
  review: () => unknown
  booked: Booked
  open: Open
}

/** Asks what became of it. Undefined as long as the user doesn't know. */
async function askForEnd<Booked extends string, Open extends string>({
  notes,
  review,
  booked,
  open,
}: Question<Booked, Open>): Promise<'booked' | 'open' | undefined> {
  const way = await choose({
    title: '上次提交没有收到答复',
    message: [
      ...notes.map(noteText),
      '服务器可能已经保存，也可能稍后才保存。请先核对，以免重复登记。',
    ].join('\n'),
    buttons: ['去核对', booked, open],
  })
  if (way === '去核对') review()
  return way === booked ? 'booked' : way === open ? 'open' : undefined
}

interface Guard {
  review: () => unknown
  /** Without it, nothing is noted on the device. */
  sender?: Sender
}

/** Attempts to submit what must not take effect twice: after a lost answer, the next one asks first. */
export function guardAttempts({ review, sender }: Guard) {
  let last = { id: '', time: 0, about: '' }
  let wasLost = false
  let asks = false

  /** Nobody is, once the user has said what became of it, in whichever form he was asked. */
  const isInDoubt = () => asks && (!sender || readNotes().some(({ id }) => id === last.id))

  function end() {
    wasLost = false
    asks = false
    if (last.id) forget([last.id])
  }

  /** What became of the last one; `open` when there is no doubt. */
  async function settle(booked = '已生效，关闭'): Promise<'booked' | 'open' | undefined> {
    if (!isInDoubt()) return 'open'
    const answer = await askForEnd({ notes: [last], review, booked, open: '未生效，再次提交' })
    if (answer === 'booked') end()
    if (answer === 'open') {
      asks = false
      forget([last.id])
    }
    return answer
  }

  async function run<Result>(submit: () => Promise<Result>, about = ''): Promise<Result> {
    last = { id: last.id || randomId(), time: Date.now(), about }
    if (sender) keep([...readNotes().filter(({ id }) => id !== last.id), { ...sender, ...last }])
    const hadNoNetwork = watchForNetwork()
    try {
      const result = await submit()
      end()
      return result
    } catch (error) {
      wasLost ||= error instanceof ServerFailure && error.isUnanswered && !hadNoNetwork()
      // A refusal may be that of what took effect the time before.
      if (wasLost) asks = true
      else end()
      throw error
    }
  }

  return {
    /** Whether the last one may have taken effect although no answer came. */
    isInDoubt,
    isNoted: (id: string) => id === last.id,
    settle,
    run,

    /** Submits, unless the last one has taken effect. False while the user doesn't know. */
    async once(submit: () => Promise<unknown>): Promise<boolean> {
      const answer = await settle()
      if (answer === 'open') await run(submit)
      return answer !== undefined
    },
  }
}

export type Attempts = ReturnType<typeof guardAttempts>

/** What a form has sent before the app was ended, or the form left, without learning what became of it. */
export function earlierAttempts(
  sender: Sender,
  review: () => unknown,
  isKnown: (id: string) => boolean,
) {
  const notes = () => readNotes().filter((note) => isFrom(sender)(note) && !isKnown(note.id))
  return {
    /** `open` when there were none, or the user has found that they didn't take effect. */
    async settle(): Promise<'booked' | 'open' | undefined> {
      const found = notes()
      if (!found.length) return 'open'
      const answer = await askForEnd({
        notes: found,
        review,
        booked: '已生效',
        open: '未生效，重新填写',
      })
      if (answer) forget(found.map(({ id }) => id))
      return answer
    },
  }
}
