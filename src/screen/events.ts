import type { AppEvents } from '@/records/events'

type Handler<Payload> = (payload: Payload) => void

const handlers = new Map<keyof AppEvents, Set<Handler<never>>>()

/** The event bus of the whole app. In a page's setup use `usePage().on`, which ends with the page. */
export const events = {
  emit<Name extends keyof AppEvents>(
    name: Name,
    ...[payload]: AppEvents[Name] extends undefined ? [] : [payload: AppEvents[Name]]
  ) {
    for (const handler of [...(handlers.get(name) ?? [])]) (handler as Handler<unknown>)(payload)
  },

  /** Returns a function that removes this listener. */
  on<Name extends keyof AppEvents>(name: Name, handler: Handler<AppEvents[Name]>) {
    if (!handlers.has(name)) handlers.set(name, new Set())
    const listeners = handlers.get(name) as Set<Handler<AppEvents[Name]>>
    // A new function for each subscription, as the same handler may subscribe twice and unsubscribe once.
    const listener: typeof handler = (payload) => handler(payload)
    listeners.add(listener)
    return () => void listeners.delete(listener)
  },
}
