import { storage } from '@/platform/storage'
import { vibration } from '@/platform/vibration'
import type { Envelope, Path, Reply, Request } from '@/records'
import { checkScan, hideLoading, interruptAt, isMasked, tell, toast, waitFor } from '@/screen'
import {
  currentUser,
  SetAccountInfo,
  SetOrgs,
  SetServerHost,
  SetStoreInfo,
  SetToken,
  store,
} from '@/store'
import { FileLogger } from './FileLogger'
import { postForJson } from './http'
import { jsonToSend, withoutNulls } from './replies'

const LOGIN_EXPIRED = -1001
const NET_ERR = -4

export interface RequestOptions {
  custom?: {
    /** To the authentication server, without a token. */
    auth?: boolean
    /** The caller itself tells the user of a failure. */
    hideToast?: boolean
    /** The call asks about a scanned code: the next codes wait for the answer, though not for long. */
    ofScan?: boolean
    /** The app asks by itself: whoever scans must not take a failure for a refused scan. */
    unfelt?: boolean
  }
}

/** The caller tells a failure itself. */
export const quiet: RequestOptions = { custom: { hideToast: true } }

/** For what the servers are asked about each scanned code. */
export const ofScan: RequestOptions = { custom: { ofScan: true } }
/** For questions about a scanned code whose caller tells a failure itself. */
export const quietOfScan: RequestOptions = { custom: { ...quiet.custom, ...ofScan.custom } }

/** In a cold store the connection fades: who hears nothing of a package scans it again, or leaves it. */
const SCAN_PATIENCE = 8000

/** The reply envelope of a call that failed. The user has been told, unless the caller asked for silence. */
export class ServerFailure extends Error implements Envelope {
  readonly ResCode: number
  readonly ResDesc: string
  readonly ResData: unknown

  constructor({ ResCode, ResDesc, ResData }: Envelope) {
    super(ResDesc)
    this.ResCode = ResCode
    this.ResDesc = ResDesc || '请求失败，服务器没有说明原因'
    this.ResData = ResData
  }

  /** No valid reply came: the server may have done what it was asked, or not. */
  get isUnanswered() {
    return this.ResCode === NET_ERR
  }

  /** The login is no longer valid; the app tells it and goes back to its form. */
  get isExpiry() {
    return this.ResCode === LOGIN_EXPIRED
  }

  /** A server has answered, and doesn't do it. */
  get isRefusal() {
    return !this.isUnanswered && !this.isExpiry
  }

  /** What the user is told. */
  get reason() {
    return this.isUnanswered ? '网络错误' : this.ResDesc
  }
}

const noAnswer = () => new ServerFailure({ ResCode: NET_ERR, ResDesc: 'Net Err', ResData: null })

// An operation that asks nothing may be called with its path alone.
type Arguments<P extends Path> =
  Record<string, never> extends Request<P>
    ? [data?: Request<P>, options?: RequestOptions]
    : [data: Request<P>, options?: RequestOptions]

let unspoken = 0

/**
 * For readings that no tap has asked for: they fail without a toast, and the reader shows the failure in its
 * place. Failures of what a button submits meanwhile, behind its mask, are told as ever.
 */
export async function quietly<Result>(read: () => Promise<Result>): Promise<Result> {
  unspoken++
  try {
    return await read()
  } finally {
    unspoken--
  }
}

/** Calls a server and gives the payload of its reply, or fails with a `ServerFailure`. */
export async function Post<P extends Path>(
  path: P,
  ...[data, options = {}]: Arguments<P>
): Promise<Reply<P>> {
  const { AuthToken } = store
  const isUnspoken = unspoken > 0 && !isMasked()
  const custom = isUnspoken
    ? { ...options.custom, hideToast: true, unfelt: true }
    : (options.custom ?? {})
  let reply: Envelope
  try {
    reply = await send(path, data ?? {}, custom)
  } catch (reason) {
    // The user learns only that no answer came. Support has to know why.
    FileLogger.error('【网络】', path, reason)
    if (!custom.unfelt) vibration.long()
    const failure = noAnswer()
    if (!custom.hideToast) toast.bad(failure.reason)
    throw failure
  }
  hideLoading()
  // An answer for one user is not for the next who signs in: neither rights nor figures.
  if (AuthToken !== store.AuthToken) throw noAnswer()
  if (reply.ResCode === 0) return withoutNulls(path, reply.ResData)
  const failure = new ServerFailure(reply)
  if (!custom.unfelt) vibration.long()
  if (reply.ResCode === LOGIN_EXPIRED) leaveExpiredLogin()
  else {
    if (!custom.hideToast) toast.bad(failure.reason)
    console.warn(path, failure.ResCode, failure.ResDesc)
  }
  throw failure
}

/**
 * What is read, or undefined where the servers refuse to tell it: not everybody has a right to all. Who waits
 * for it learns when no answer came.
 */
export async function ifTold<Value>(reading: Promise<Value>): Promise<Value | undefined> {
  try {
    return await reading
  } catch (failure) {
    if (failure instanceof ServerFailure) {
      if (failure.isRefusal) return undefined
      if (failure.isUnanswered && isMasked()) toast.bad(failure.reason)
    }
    throw failure
  }
}

/** Some paths are told without their first "/", and some hosts with a last one. */
export const addressAt = (host: string, path: string) =>
  host.replace(/\/+$/, '') + path.replace(/^\/?/, '/')

/**
 * Covers the screen while the servers check what is to be submitted. When the user won't wait for them, this
 * fails as if no answer had come.
 */
export async function checking<Answer>(text: string, check: () => Promise<Answer>) {
  const answer = check()
  const ended = answer.catch(() => {})
  if (await waitFor(ended, () => text)) return answer
  throw noAnswer()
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
  const url = addressAt(host, path)
  const reply = ofScan
    ? await checkScan((signal) => postForJson(url, { headers, body, signal }, SCAN_PATIENCE))
    : await postForJson(url, { headers, body })
  const envelope = reply as Envelope | null
  // A gateway may answer in place of the server.
  if (typeof envelope?.ResCode !== 'number') throw new Error('No reply envelope')
  return envelope
}

let lastExpiry = Number.NEGATIVE_INFINITY

/** Several screens may learn one after the other that the login has expired; one dialog tells it. */
async function leaveExpiredLogin() {
  if (performance.now() - lastExpiry < 1000) return
  // Slow answers may come for as long as the dialog is open.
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
  const user = currentUser()
  clearLogin()
  await interruptAt('/pages/Login', user).catch(console.error)
  toast.bad('历史登录信息失效')
}

/** Forgets who is signed in, on the device and in the store; the menu tree stays. */
export function clearLogin() {
  for (const key of ['ServerHost', 'AuthToken', 'AccountInfo', 'StoreInfo']) storage.remove(key)
  SetToken(null)
  SetServerHost(null)
  SetAccountInfo(null)
  SetStoreInfo(null)
  SetOrgs([])
}
