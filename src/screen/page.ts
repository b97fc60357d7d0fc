import {
  computed,
  type InjectionKey,
  inject,
  onBeforeUnmount,
  onMounted,
  onScopeDispose,
  type Ref,
  watch,
  watchEffect,
} from 'vue'
import type { AppEvents } from '@/records/events'
import type { PageParams } from './address'
import { events } from './events'
import { closePage, frontPage, type LivePage, type TitleButton } from './pageStack'
import { inTurn, withoutScans } from './turns'

export const thisPage: InjectionKey<LivePage> = Symbol('page')

/**
 * The page that a component stands on, for use in its setup. Everything here acts on that page
 * only, ends with the component, and does nothing once the page is gone.
 */
export function usePage<Params extends PageParams = PageParams>() {
  const page = inject(thisPage) as LivePage
  const isFront = computed(() => frontPage.value === page)
  const { handlers } = page

  function handle<Name extends 'refresh' | 'search' | 'scan'>(
    name: Name,
    handler: LivePage['handlers'][Name],
  ) {
    handlers[name] = handler
    onScopeDispose(() => {
      if (handlers[name] === handler) handlers[name] = undefined
    })
  }

  return {
    isFront,
    address: page.address,
    params: page.params as Partial<Params>,

    /** Once, when the page has been built. */
    onLoad: (handler: (params: Partial<Params>) => unknown) =>
      onMounted(() => void handler(page.params as Partial<Params>)),

    /** When the page comes to the front: after its load, and whenever the pages above it are gone. */
    onShow(handler: () => unknown) {
      onMounted(() => void (isFront.value && handler()))
      watch(isFront, (now) => void (now && handler()), { flush: 'post' })
    },

    /** When another page covers this one. */
    onHide: (handler: () => unknown) =>
      watch(isFront, (now) => void (now || handler()), { flush: 'sync' }),

    onUnload: (handler: () => unknown) => onBeforeUnmount(() => void handler()),

    /** Runs before Back closes the page; true keeps it open. */
    onBackPress(handler: () => unknown) {
      handlers.back.push(handler)
      onScopeDispose(() => void handlers.back.splice(handlers.back.indexOf(handler), 1))
    },

    /** The indicator stays until the handler's promise has ended. */
    onPullDownRefresh: (handler: () => unknown) => handle('refresh', handler),
    /**
     * A button of the title bar, named by its text in the table of pages. Where a part of the page handles the
     * same button, the page's own handler counts: the page is set up first.
     */
    onTitleButton(text: string, handler: () => unknown) {
      handlers.buttons[text] ??= handler
      onScopeDispose(() => {
        if (handlers.buttons[text] === handler) delete handlers.buttons[text]
      })
    },
    onSearch: (handler: (keyword: string) => void) => handle('search', handler),

    /**
     * Takes the scans while this page is in front. The handler settles at once what a scan is for, and
     * gives back the work, which waits for that of the scans before it.
     */
    onScan: (handler: NonNullable<LivePage['handlers']['scan']>) => handle('scan', handler),

    /** How many scans have waited for longer than a moment. */
    lateScans: computed(() => page.lateScans),

    /** For other work on what scans change: it waits for the scans read so far, and the next scans wait for it. */
    betweenScans: <Result>(work: () => Promise<Result>) => inTurn(page, work),

    /**
     * For what becomes of all that was scanned: it waits for the scans that were read, and no further one is
     * taken until it has ended. Undefined when one of them was refused, which the user reads first.
     */
    withoutScans: <Result>(work: () => Promise<Result>) => withoutScans(page, work),

    on<Name extends keyof AppEvents>(name: Name, handler: (payload: AppEvents[Name]) => void) {
      onScopeDispose(events.on(name, handler))
    },

    /** Closes the page. `askPage` gives the answer to whoever has opened it. */
    close: (answer?: unknown) => closePage(page, answer),

    /** As long as `isHeld` is true, the page takes no scans, and its title bar has no buttons but Back. */
    holdWhile: (isHeld: Readonly<Ref<boolean>>) =>
      watchEffect(() => {
        page.isHeld = isHeld.value
      }),

    setTitle(title?: string) {
      if (title) page.title = title
    },

    setButton(index: number, change: TitleButton) {
      page.buttons = page.buttons.map((button, i) =>
        i === index ? { ...button, ...change } : button,
      )
    },
  }
}
