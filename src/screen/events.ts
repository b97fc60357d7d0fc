import type { AppEvents } from '@/records/events'

type Handler<Payload> = (payload: Payload) => void

const handlers = new Map<keyof AppEvents, Set<Handler<never>>>()

/** One bus for the whole app. In a page's setup use `usePage().on`, which ends with the page. */
export const events = {
  emit<Name extends keyof AppEvents>(
    name: Name,
    ...[payload]: AppEvents[Name] extends undefined ? [] : [payload: AppEvents[Name]]
  ) {
    for (const handler of [...(handlers.get(name) ?? [])]) (handler as Handler<unknown>)(payload)
  },

  /** Gives the function that takes this one listener away again. */
  on<Name extends keyof AppEvents>(name: Name, handler: Handler<AppEvents[Name]>) {
    if (!handlers.has(name)) handlers.set(name, new Set())
    const listeners = handlers.get(name) as Set<Handler<AppEvents[Name]>>
    // A fresh function for each subscription: the same handler may listen twice and leave once.
    const listener: typeof handler = (payload) => handler(payload)
    listeners.add(listener)
    return () => void listeners.delete(listener)
  },
}
