import type { Path, Reply, Request } from '../src/records'
import type { Member } from './company/staff'
import type { World } from './world'

/** The operations of an area: for each path a function from request to reply. */
export type Handlers<Context = Signed> = {
  [P in Path]?: (request: Request<P>, context: Context) => Reply<P>
}

/** What the authentication server knows of a caller. */
export interface Visit {
  world: World
  /** The address at which the caller has reached the servers. */
  origin: string
}

/** What the terminal server knows of a caller. */
export interface Signed extends Visit {
  member: Member
  /** The id of the device that has signed in. */
  device: string
}

/** Thrown by an operation that refuses; the text is shown to the user. */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    text: string,
    readonly data: unknown = null,
  ) {
    super(text)
  }
}
