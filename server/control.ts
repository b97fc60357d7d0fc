import type { Path } from '../src/records'
import type { StoreInfo } from '../src/records/account'
import type { Update, UpdatePlatform } from '../src/records/update'

/** What goes wrong with the next calls of a path. */
export interface Fault {
  path: Path | '/img/upload' | '/file/upload'
  /** How many calls it meets; one when absent. */
  calls?: number
  /** Milliseconds before the servers look at the call. */
  delay?: number
  /** The login is no longer valid. */
  expire?: boolean
  refuse?: { code: number; text: string; data?: unknown }
  /** The call is accepted, but its reply never arrives. */
  lose?: boolean
  /** The call itself never arrives. */
  drop?: boolean
  /** The connection breaks off at once, but the servers do what was asked when `catchUp` is ordered. */
  lag?: boolean
}

export interface Call {
  path: string
  request: unknown
}

/** Posted as JSON to `/stand-in/control`, with the cookie of the world that it is about. */
export interface Control {
  faults?: Fault[]
  /** Lets slow servers do what they still have before them. */
  catchUp?: boolean
  /** Company settings to change. */
  settings?: Record<string, string>
  /** What else the company is, such as a maker of pesticides. */
  company?: Partial<StoreInfo>
  /** Versions to name as the latest. */
  updates?: Partial<Record<UpdatePlatform, Update>>
  /** Name of a state to read. */
  state?: string
}

export interface ControlReply {
  /** The latest calls of the world, oldest first. */
  calls: Call[]
  state: unknown
}
