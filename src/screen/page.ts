import {
  computed,
  hasInjectionContext,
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
import { closePage, frontPage, isParked, type LivePage, type TitleButton } from './pageStack'
import { afterAllScans, enqueue } from './scanQueue'

export const thisPage: InjectionKey<LivePage> = Symbol('page')

/** Returns whether the component's page is set aside. Always false outside of pages. */
export function useParked() {
  const page = hasInjectionContext() ? inject(thisPage, undefined) : undefined
  return computed(() => !!page && isParked(page))
}

/**
 * Returns the page of a component, for use in its setup. Everything here acts on that page only, ends with
 * the component, and does nothing once the page is gone.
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

  function add<Handler>(handler: Handler, list: Handler[]) {
    list.push(handler)
    onScopeDispose(() => void list.splice(list.indexOf(handler), 1))
  }

  const onBackPress = (handler: () => unknown) => add(handler, handlers.back)

  return {
    isFront,
    address: page.address,
    params: page.params as Partial<Params>,

    /** Called once, when the page is mounted. */
    onLoad: (handler: (params: Partial<Params>) => unknown) =>
      onMounted(() => void handler(page.params as Partial<Params>)),

    /** Called when the page comes to the front: after loading, and whenever the pages above it are gone. */
    onShow(handler: () => unknown) {
      onMounted(() => void (isFront.value && handler()))
      watch(isFront, (now) => void (now && handler()), { flush: 'post' })
    },

    /**
     * Called when time may have passed: as the user returns to the page, from another one or from outside the
     * app, and every minute while the page is in front.
     */
    onTimePassed(handler: () => unknown) {
      const check = () => void (isFront.value && !document.hidden && handler())
      watch(isFront, check, { flush: 'post' })
      document.addEventListener('visibilitychange', check)
      const clock = setInterval(check, 60_000)
      onScopeDispose(() => {
        document.removeEventListener('visibilitychange', check)
        clearInterval(clock)
      })
    },

    /** Called when another page covers this one. */
    onHide: (handler: () => unknown) =>
      watch(isFront, (now) => void (now || handler()), { flush: 'sync' }),

    onUnload: (handler: () => unknown) => onBeforeUnmount(() => void handler()),

    /** Called before Back closes the page. Return true to keep it open. */
    onBackPress,

    /**
     * Protects what is typed on the page and stored nowhere else: Back calls `askToLeave` before it is lost,
     * and the page returns with its user after an interruption.
     */
    guardInput(hasInput: () => boolean, askToLeave: () => unknown) {
      add(hasInput, handlers.hasInput)
      onBackPress(() => {
        if (!hasInput()) return false
        askToLeave()
        return true
      })
    },

    /** The indicator stays until the handler's promise settles. */
    onPullDownRefresh: (handler: () => unknown) => handle('refresh', handler),
    /**
     * Handles a button of the title bar, named by its text in the table of pages. The page's own handler wins
     * over those of its parts, as the page is set up first.
     */
    onTitleButton(text: string, handler: () => unknown) {
      handlers.buttons[text] ??= handler
      onScopeDispose(() => {
        if (handlers.buttons[text] === handler) delete handlers.buttons[text]
      })
    },
    /** The visible button of the title bar that adds a record, if there is one. */
    addButton: computed(() =>
      page.buttons.find(({ text, hidden }) => text?.startsWith('新增') && !hidden),
    ),
    onSearch: (handler: (keyword: string) => void) => handle('search', handler),

    /**
     * Receives scans while this page is in front. The handler decides at once what a scan is for, and returns
     * the work, which runs after that of earlier scans.
     */
    onScan: (handler: NonNullable<LivePage['handlers']['scan']>) => handle('scan', handler),

    /** How many scans have been waiting for longer than `NOTICEABLE_WAIT_MS`. */
    lateScans: computed(() => page.lateScans),

    /** Runs other work on data that scans change: after all scans so far, and before the next. */
    betweenScans: <Result>(work: () => Promise<Result>) => enqueue(page, work),

    /**
     * Runs work that needs all scans, such as submitting them: it waits for those already read, and no other
     * is taken until it has ended. Undefined if one of them was refused, which the user has to read first.
     */
    afterAllScans: <Result>(work: () => Promise<Result>) => afterAllScans(page, work),

    on<Name extends keyof AppEvents>(name: Name, handler: (payload: AppEvents[Name]) => void) {
      onScopeDispose(events.on(name, (payload) => isParked(page) || handler(payload)))
    },

    /** Closes the page. Whoever opened it with `askPage` gets the answer. */
    close: (answer?: unknown) => closePage(page, answer),

    /** While `isLocked` is true, the page takes no scans, and its title bar only has Back. */
    lockWhile: (isLocked: Readonly<Ref<boolean>>) =>
      watchEffect(() => {
        page.isLocked = isLocked.value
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
