import type { Call, Fault } from './testing/control'

/**
 * The state of all servers for one test. A cookie selects it, so that tests can run side by side; requests
 * without the cookie share one.
 */
export interface World {
  faults: Fault[]
  calls: Call[]
  /** Calls that slow servers haven't carried out yet. */
  backlog: (() => unknown)[]
  /** Whether the servers answer as described in `testing/variantServers.ts`. */
  isVariant: boolean
}

const worlds = new Map<string, World>()

export function worldOf(cookies = ''): World {
  const name = /(?:^|; )world=([^;]*)/.exec(cookies)?.[1] ?? ''
  const world = worlds.get(name) ?? newWorld(name.startsWith('variant'))
  worlds.set(name, world)
  return world
}

/** Creates a world with all its states at once, as some are derived from the initial values of others. */
export function newWorld(isVariant = false): World {
  const world: World = { faults: [], calls: [], backlog: [], isVariant }
  for (const stateOf of states.values()) stateOf(world)
  return world
}

const KEPT_CALLS = 500

export function logCall({ calls }: World, path: string, request: unknown) {
  calls.push({ path, request })
  if (calls.length > KEPT_CALLS) calls.shift()
}

const states = new Map<string, (world: World) => unknown>()

/** Declares a part of every world's state. Journeys can read it by its name. */
export function worldState<State>(name: string, make: (world: World) => State) {
  const made = new WeakMap<World, State>()
  const stateOf = (world: World): State => {
    if (!made.has(world)) made.set(world, make(world))
    return made.get(world) as State
  }
  states.set(name, stateOf)
  return stateOf
}

export const readState = (world: World, name: string) => states.get(name)?.(world)

/** Returns the fault for this call, if there is one, and counts it as used. */
export function takeFault({ faults }: World, path: string): Fault | undefined {
  const index = faults.findIndex((fault) => fault.path.toLowerCase() === path.toLowerCase())
  const fault = faults[index]
  if (!fault) return undefined
  if (fault.calls && fault.calls > 1) fault.calls--
  else faults.splice(index, 1)
  return fault
}
