import type { Path } from '../../src/records'
import type { StoreInfo } from '../../src/records/account'
import type { Update, UpdatePlatform } from '../../src/records/update'

/** A fault to inject into the next calls of a path. */
export interface Fault {
  path: Path | '/img/upload' | '/file/upload'
  /** Number of affected calls; 1 by default. */
  calls?: number
  /** Milliseconds before the call is processed. */
  delay?: number
  /** Ends the caller's login first. */
  expire?: boolean
  refuse?: { code: number; text: string; data?: unknown }
  /** The call is carried out, but its reply is lost. */
  loseReply?: boolean
  /** The call never reaches the servers. */
  loseRequest?: boolean
  /** The connection breaks immediately, but the call is carried out later, on `runPostponed`. */
  postpone?: boolean
}

export interface Call {
  path: string
  request: unknown
}

/** The body of a POST to `/stand-in/control`. The cookie selects the world. */
export interface Control {
  faults?: Fault[]
  /** Carries out the calls held back by `postpone`. */
  runPostponed?: boolean
  /** Company settings to change. */
  settings?: Record<string, string>
  /** Fields of the company to change, for example to make it a pesticide producer. */
  company?: Partial<StoreInfo>
  /** Versions to report as the latest. */
  updates?: Partial<Record<UpdatePlatform, Update>>
  /** Name of the state to return. */
  state?: string
}

export interface ControlReply {
  /** The latest calls in this world, oldest first. */
  calls: Call[]
  state: unknown
}
