import { storage } from '@/platform/storage'
import { vibration } from '@/platform/vibration'
import {
  type Envelope,
  LOGIN_EXPIRED,
  NET_ERR,
  type Path,
  type Reply,
  type Request,
} from '@/records'
import {
  checkScan,
  hideLoading,
  interruptAt,
  isMasked,
  tell,
  toast,
  waitFor,
  watchWaiting,
} from '@/screen'
import {
  currentUserKey,
  SetAccountInfo,
  SetOrgs,
  SetServerHost,
  SetStoreInfo,
  SetToken,
  store,
} from '@/store'
import { FileLogger } from '../device/FileLogger'
import { postForJson } from './http'
import { jsonToSend, withoutNulls } from './replies'

export interface RequestOptions {
  custom?: {
    /** Calls the authentication server, without a token. */
    auth?: boolean
    /** The caller itself reports failures to the user. */
    hideToast?: boolean
    /** The call is about a scanned code. The next scans wait for it, so it ends as `checkScan` says. */
    ofScan?: boolean
    /** The app asks by itself: a vibration would feel like a refused scan. */
    noVibration?: boolean
  }
}

export const noToast: RequestOptions = { custom: { hideToast: true } }

export const noToastOfScan: RequestOptions = { custom: { hideToast: true, ofScan: true } }

/** For the app's own lookups: a failed one must not feel like a refused scan. */
export const noFeedback: RequestOptions = { custom: { hideToast: true, noVibration: true } }

/** Thrown when a call fails. The user has been told, unless the caller asked for silence, or `tellUser` is set. */
export class ServerFailure extends Error implements Envelope {
  readonly ResCode: number
  readonly ResDesc: string
  readonly ResData: unknown
  /** Tells the user, if `quietly` has put that off in case the caller handles the failure. */
  tellUser?: () => void

  constructor({ ResCode, ResDesc, ResData }: Envelope) {
    super(ResDesc)
    this.ResCode = ResCode
    this.ResDesc = ResDesc || '请求失败，服务器没有说明原因'
    this.ResData = ResData
  }

  /** No valid reply came: the server may or may not have done what it was asked. */
  get isUnanswered() {
    return this.ResCode === NET_ERR
  }

  /** The login has expired. The app tells the user and returns to the login page. */
  get isLoginExpired() {
    return this.ResCode === LOGIN_EXPIRED
  }

  /** A server has answered, but refuses. */
  get isRefusal() {
    return !this.isUnanswered && !this.isLoginExpired
  }

  /** The message for the user. */
  get reason() {
    return this.isUnanswered ? '网络错误' : this.ResDesc
  }
}

const unanswered = { ResCode: NET_ERR, ResDesc: 'Net Err', ResData: null }
const noAnswer = () => new ServerFailure(unanswered)

/** The user has stopped waiting for an answer, which may still come. */
class StoppedWaiting extends ServerFailure {
  get reason() {
    return '已停止等待'
  }
}

// Operations without parameters can be called with their path alone.
type Arguments<P extends Path> =
  Record<string, never> extends Request<P>
    ? [data?: Request<P>, options?: RequestOptions]
    : [data: Request<P>, options?: RequestOptions]

let quietReads = 0

/**
 * For loading that no tap has asked for: it fails without a toast, as the caller shows the failure in place
 * of the data. Other calls that fail meanwhile are reported at once if the user waits for them behind a mask,
 * otherwise by `start.ts`, which gets the failures that nobody catches. Whoever catches one calls its `tellUser`.
 */
export async function quietly<Result>(read: () => Promise<Result>): Promise<Result> {
  quietReads++
  try {
    return await read()
  } catch (failure) {
    if (failure instanceof ServerFailure) failure.tellUser = undefined
    throw failure
  } finally {
    quietReads--
  }
}

/** Calls a server and returns the payload of its reply. Throws a `ServerFailure`. */
export async function Post<P extends Path>(
  path: P,
  ...[data, options = {}]: Arguments<P>
): Promise<Reply<P>> {
  const { AuthToken } = store
  const isQuiet = quietReads > 0 && !isMasked()
  const hasStoppedWaiting = watchWaiting()
  const { custom = {} } = options
  function report(failure: ServerFailure) {
    const tellUser = () => {
      // Only bother users who still wait for the call.
      if (hasStoppedWaiting()) return
      if (!custom.noVibration) vibration.long()
      if (!custom.hideToast && !failure.isLoginExpired) toast.bad(failure.reason)
    }
    if (isQuiet) failure.tellUser = tellUser
    else tellUser()
  }
  let reply: Envelope
  try {
    reply = await send(path, data ?? {}, custom)
  } catch (reason) {
    // The user is only told that no answer came, but support has to know why.
    FileLogger.error('【网络】', path, reason)
    const failure = noAnswer()
    report(failure)
    throw failure
  }
  hideLoading()
  // Another user has signed in meanwhile, who must see neither these rights nor these figures.
  if (AuthToken !== store.AuthToken) throw noAnswer()
  if (reply.ResCode === 0) return withoutNulls(path, reply.ResData)
  const failure = new ServerFailure(reply)
  report(failure)
  if (failure.isLoginExpired) leaveExpiredLogin()
  else console.warn(path, failure.ResCode, failure.ResDesc)
  throw failure
}

/** In ms. By then, busy servers usually answer what they have refused. */
const SECOND_TRY_AFTER = 1000

/** Calls `read` again if it is refused, as busy servers refuse in the same words as strict ones. */
async function readTwice<Value>(read: () => Promise<Value>) {
  try {
    return await read()
  } catch (failure) {
    if (!(failure instanceof ServerFailure && failure.isRefusal)) throw failure
    await new Promise((resolve) => setTimeout(resolve, SECOND_TRY_AFTER))
    return read()
  }
}

/** What the servers tell, and why they refuse to tell the rest. */
export interface MaybeRefused<Value> {
  value?: Value
  /** Empty if they don't refuse. */
  refusal: string
}

let refusals = 0

/**
 * Returns a function that tells whether `unlessRefused` has met a refusal since. It may have been that of another
 * page, so only use this to read something again.
 */
export function watchRefusals() {
  const before = refusals
  return () => refusals > before
}

/** Returns a message that something can't be read, with the reason if the servers refused it. */
export const unreadText = (what: string, refusal: string) =>
  [`未能读取${what}`, refusal].filter(Boolean).join('：')

/**
 * Returns the reason if the servers refuse twice, as not everyone may read everything. They may still only be
 * busy, so forms read again before they are sent. Other failures are thrown; a user who is waiting behind a mask is
 * told if no answer came. Call the servers with `noToast`, or a refusal is also reported wherever the user is then.
 */
export async function unlessRefused<Value>(
  read: () => Promise<Value>,
): Promise<MaybeRefused<Value>> {
  try {
    return { value: await readTwice(read), refusal: '' }
  } catch (failure) {
    if (failure instanceof ServerFailure) {
      if (failure.isRefusal) {
        refusals++
        return { refusal: failure.reason }
      }
      if (failure.isUnanswered && isMasked()) toast.bad(failure.reason)
    }
    throw failure
  }
}

/** Joins host and path with a single "/". Some hosts end with one, and some paths lack theirs. */
export const joinUrl = (host: string, path: string) =>
  host.replace(/\/+$/, '') + path.replace(/^\/?/, '/')

/**
 * Covers the screen while the servers work on a submission. If the user stops waiting, calls `onLeave`, and
 * throws as if no answer had come.
 */
export async function waitForAnswer<Answer>(
  text: string,
  check: () => Promise<Answer>,
  onLeave?: () => unknown,
) {
  // Begin behind the mask, so that the call knows whether the user still waits for it.
  const answer = Promise.resolve().then(check)
  const ended = answer.catch(() => {})
  if (await waitFor(ended, () => text)) return answer
  onLeave?.()
  throw new StoppedWaiting(unanswered)
}

async function send(
  path: Path,
  data: unknown,
  { auth, ofScan }: NonNullable<RequestOptions['custom']>,
): Promise<Envelope> {
  const host = auth ? store.AuthHost : store.ServerHost
  if (!host) throw new Error('No server address before a login')
  const headers: Record<string, string> = {
    'Content-Type': 'application/json',
    'X-Source': store.Source,
  }
  if (!auth) headers['X-Token'] = store.AuthToken ?? ''
  const body = await jsonToSend(path, data)
  const url = joinUrl(host, path)
  const reply = ofScan
    ? await checkScan((signal) => postForJson(url, { headers, body, signal }, null))
    : await postForJson(url, { headers, body })
  const envelope = reply as Envelope | null
  // A gateway may have answered in place of the server.
  if (typeof envelope?.ResCode !== 'number') throw new Error('No reply envelope')
  return envelope
}

let lastExpiry = Number.NEGATIVE_INFINITY

/** Several requests may find the login expired, one after the other, but only one dialog opens. */
async function leaveExpiredLogin() {
  if (performance.now() - lastExpiry < 1000) return
  // Late replies must not open another dialog while this one is open.
  lastExpiry = Number.POSITIVE_INFINITY
  try {
    await tell({
      title: '鉴权错误',
      tone: 'bad',
      message: '登录凭证已失效，请重新登录',
      confirmText: '好的',
    })
  } finally {
    lastExpiry = performance.now()
  }
  const user = currentUserKey()
  clearLogin()
  await interruptAt('/pages/Login', user).catch(console.error)
  toast.bad('历史登录信息失效')
}

/** Forgets who is signed in, on the device and in the store, but keeps the menu tree. */
export function clearLogin() {
  for (const key of ['ServerHost', 'AuthToken', 'AccountInfo', 'StoreInfo']) storage.remove(key)
  SetToken(null)
  SetServerHost(null)
  SetAccountInfo(null)
  SetStoreInfo(null)
  SetOrgs([])
}
