import type { Path, Reply, Request } from '../src/records'
import type { Member } from './company/staff'
import type { World } from './world'

/** The operations of an area. Maps paths to functions that turn a request into its reply. */
export type Handlers<Context = MemberContext> = {
  [P in Path]?: (request: Request<P>, context: Context) => Reply<P>
}

/** What the authentication server knows about a caller. */
export interface CallContext {
  world: World
  /** The origin at which the caller reached the servers. */
  origin: string
}

/** What the terminal server knows about a caller. */
export interface MemberContext extends CallContext {
  member: Member
  /** Id of the signed-in device. */
  device: string
}

/** Thrown by operations to refuse a request. The text is shown to the user. */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    text: string,
    readonly data: unknown = null,
  ) {
    super(text)
  }
}
