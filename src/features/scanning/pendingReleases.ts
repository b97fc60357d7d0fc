import { storage } from '@/platform/storage'
import { toast } from '@/screen'
import { store } from '@/store'
import { hasSwitchedElsewhere } from '@/utils/currentOrg'
import { CurrentStoreID } from '@/utils/organisations'
import { LONG_TOAST_MS } from '@/utils/servers/freshness'
import { ServerFailure } from '@/utils/servers/request'

export type PendingReleases = ReturnType<typeof pendingReleases>

/** Each organisation releases its own tasks, as the servers refuse it elsewhere. */
const keyOf = (kind: string) => `${store.StoreInfo?.StoreID}_GivenUp_${kind}${CurrentStoreID()}`
const waitingOf = (kind: string) => storage.get<string[]>(keyOf(kind)) ?? []

/** Whether this device has given up tasks of a kind without the servers knowing it yet. */
export const hasPendingReleases = (kind: string) => waitingOf(kind).length > 0

/**
 * Releases published tasks of one kind that this device gives up. Nobody else can take them until the servers
 * know, so a release without a connection is sent later.
 */
export function pendingReleases(kind: string, release: (number: string) => Promise<unknown>) {
  const waiting = () => waitingOf(kind)
  const keep = (numbers: string[]) =>
    numbers.length ? storage.set(keyOf(kind), numbers) : storage.remove(keyOf(kind))
  const forget = (number: string) => keep(waiting().filter((other) => other !== number))

  /** Whether releases wait because the user works in another organisation by now. */
  let isElsewhere = false

  async function sendAll() {
    isElsewhere = false
    // Reread the list each time: a task that was taken again meanwhile is no longer in it.
    for (let [number] = waiting(); number; [number] = waiting()) {
      try {
        await release(number)
      } catch (failure) {
        if (!(failure instanceof ServerFailure)) throw failure
        if (!failure.isRefusal) return
        isElsewhere = await hasSwitchedElsewhere()
        if (isElsewhere) return
        // Names the cause, as the user may be elsewhere by now.
        toast.bad(`放弃的任务未能释放：${failure.reason}`)
      }
      forget(number)
    }
  }

  let sending = Promise.resolve()
  function send() {
    sending = sending.then(sendAll).catch(console.warn)
    return sending
  }
  addEventListener('online', send)

  /** Returns true if the servers know now. Otherwise, they are told later. */
  async function addQuietly(...numbers: string[]): Promise<boolean> {
    keep([...new Set([...waiting(), ...numbers])])
    await send()
    return !waiting().some((number) => numbers.includes(number))
  }

  return {
    /** Sends the servers all releases that they don't know yet. */
    send,
    addQuietly,
    async add(...numbers: string[]) {
      if (await addQuietly(...numbers)) return
      const cause = isElsewhere ? '当前组织已切换，切回' : '网络错误，联网'
      toast.bad(`${cause}后自动释放任务`, { duration: LONG_TOAST_MS })
    },
    /** Cancels the release of a task that is taken again. Resolves when no release is running any more. */
    cancel(number: string) {
      forget(number)
      return sending
    },
  }
}
