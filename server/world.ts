import type { Call, Fault } from './control'

/**
 * All that one test changes on the servers. A cookie names it, so tests run side by side; everybody
 * without the cookie shares one.
 */
export interface World {
  faults: Fault[]
  calls: Call[]
  /** What slow servers have not done yet. */
  backlog: (() => unknown)[]
  /** Its servers answer in a manner of their own. */
  isStranger: boolean
}

const worlds = new Map<string, World>()

export function worldOf(cookies = ''): World {
  const name = /(?:^|; )world=([^;]*)/.exec(cookies)?.[1] ?? ''
  const world = worlds.get(name) ?? newWorld(name.startsWith('stranger'))
  worlds.set(name, world)
  return world
}

/** Every state is there from the start: what one is made from has not changed yet. */
export function newWorld(isStranger = false): World {
  const world: World = { faults: [], calls: [], backlog: [], isStranger }
  for (const stateOf of states.values()) stateOf(world)
  return world
}

const KEPT_CALLS = 500

export function logCall({ calls }: World, path: string, request: unknown) {
  calls.push({ path, request })
  if (calls.length > KEPT_CALLS) calls.shift()
}

const states = new Map<string, (world: World) => unknown>()

/** A part of every world's state; journeys can read it by its name. */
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

/** Takes the order that meets this call, if there is one. */
export function takeFault({ faults }: World, path: string): Fault | undefined {
  const index = faults.findIndex((fault) => fault.path.toLowerCase() === path.toLowerCase())
  const fault = faults[index]
  if (!fault) return undefined
  if (fault.calls && fault.calls > 1) fault.calls--
  else faults.splice(index, 1)
  return fault
}
