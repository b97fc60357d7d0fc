import {
  type Component,
  computed,
  markRaw,
  reactive,
  ref,
  shallowReactive,
  shallowRef,
  watch,
} from 'vue'
import { type PageParams, readAddress } from './address'
import { endOldToast, feedback, type Mask, toast } from './feedback'
import { endTurns, hasTurns } from './turns'
import type { OpenView } from './views'

/**
 * Settles at once what a scan is for. The work that it gives back waits for that of the scans before, and
 * ends with the reason when the scan is refused.
 */
type TakeScan = (text: string) => (() => unknown) | undefined

export interface TitleButton {
  icon?: string
  text?: string
  left?: boolean
  badge?: number
  hidden?: boolean
}

/** What the table of pages says about one page. */
export interface PageSettings {
  /** Missing: the app's default title. Empty: the page sets it itself. */
  title?: string
  buttons?: TitleButton[]
  /** The page can be pulled down to reload it. */
  refresh?: boolean
  /** A search field in the title bar, with this placeholder. */
  search?: string
  /** The title stands left, to make room for wide buttons. */
  titleLeft?: boolean
  /** The page draws its own top. */
  bare?: boolean
  /** Pages that open from here also when the connection is gone by then: they load with this one. */
  leadsTo?: string[]
}

export interface Tab {
  path: string
  text: string
  icon: string
  iconOfCurrent: string
  hidden?: boolean
}

export interface Overlay {
  close(): void
  /** Set by an overlay that takes scans itself. */
  scan?: TakeScan
  /** The masks of work that was under way when the overlay opened: it lies above them. */
  above?: Mask[]
}

export interface LivePage {
  readonly id: number
  readonly address: string
  readonly path: string
  readonly params: PageParams
  readonly view: Component
  readonly settings: PageSettings
  /** Waits for what the page answers. */
  readonly asker?: (answer: unknown) => void
  answer?: unknown
  title: string
  buttons: TitleButton[]
  /** Nothing on it can be changed for now. */
  isHeld?: boolean
  /** Scans that have waited for longer than a moment. */
  lateScans: number
  /** What lies open over the page, the topmost last. */
  readonly overlays: Overlay[]
  /** Dialogs and other views laid over the page, the topmost last. */
  readonly views: OpenView[]
  readonly handlers: {
    back: (() => unknown)[]
    refresh?: () => unknown
    /** Handlers of the title bar's buttons, by their texts. */
    buttons: Record<string, (() => unknown) | undefined>
    search?: (keyword: string) => void
    scan?: TakeScan
  }
}

interface Configuration {
  pages: Record<string, PageSettings>
  tabs: Tab[]
  defaultTitle: string
  /** Gives the view of a page; undefined for a page without one. */
  load: (path: string) => Promise<Component> | undefined
  /** Gives the whole table of pages, once a page is opened that this one lacks. */
  more?: () => Promise<Configuration>
}

let configuration: Configuration
let pageCount = 0
let moves = 0
const arrivals = ref(0)

/** Another page is about to come to the front. */
export const isMoving = computed(() => arrivals.value > 0)

const stack = shallowReactive<LivePage[]>([])
const openTabs = shallowReactive<LivePage[]>([])
/** Pages whose user has to sign in again before he can go on. */
const nothingParked = { user: '', pages: [] as LivePage[] }
const parked = shallowRef(nothingParked)
export const tabs = reactive<Tab[]>([])

export const frontPage = computed<LivePage | undefined>(() => stack[stack.length - 1])
/** The mask that covers what is in front. A question that the masked work asks lies above the mask. */
export const frontMask = computed(() => {
  const below = new Set(frontPage.value?.overlays.flatMap(({ above = [] }) => above))
  return feedback.masks.filter((mask) => !below.has(mask)).pop()
})
export const isTab = (page: LivePage) => openTabs.includes(page)
export const isRoot = (page: LivePage) => stack[0] === page

/** All pages that are alive, in a lasting order, so that none is ever moved in the document. */
export const livePages = computed(() =>
  [...new Set([...openTabs, ...stack, ...parked.value.pages])].sort((a, b) => a.id - b.id),
)

export function configurePages(given: Configuration) {
  configuration = given
  tabs.splice(0, tabs.length, ...given.tabs.map((tab) => ({ ...tab })))
}

export function hideTab(path: string, hidden: boolean) {
  const tab = tabOf(path)
  if (tab) tab.hidden = hidden
}

/** The path of the page under the front one. */
export const pageBelow = () => stack[stack.length - 2]?.path

/**
 * Loads a page and hands it to `place`, unless the user or the app has gone elsewhere meanwhile:
 * of two quick taps only the last one opens something.
 */
async function arrive(address: string, place: (page: LivePage) => void, asker?: LivePage['asker']) {
  arrivals.value++
  try {
    const page = await load(address, asker)
    if (!page) return asker?.(undefined)
    leaveFront()
    endOldToast()
    place(page)
    // A page that fails to load now is loaded when it is opened.
    for (const path of page.settings.leadsTo ?? []) configuration.load(path)?.catch(() => {})
  } finally {
    arrivals.value--
  }
}

/** A page that exists didn't come over the connection; at the next tap it may. */
class NotLoaded extends Error {}

const fetched = <Part>(part: Promise<Part>) =>
  part.catch((cause) => {
    throw new NotLoaded(String(cause), { cause })
  })

/** Whoever wanted to go on from a page stays there, and is told. */
const orStay = (arriving: Promise<unknown>, stay?: () => void) =>
  arriving.catch((error) => {
    if (!(error instanceof NotLoaded)) throw error
    console.warn(error)
    toast.bad('页面加载失败，请检查网络后重试')
    stay?.()
  })

/** Undefined when the user or the app has gone elsewhere meanwhile. */
async function load(address: string, asker?: LivePage['asker']): Promise<LivePage | undefined> {
  const { path, params } = readAddress(address)
  if (!configuration.pages[path] && configuration.more)
    configurePages(await fetched(configuration.more()))
  const settings = configuration.pages[path]
  const view = settings && configuration.load(path)
  if (!view) throw new Error(`There is no page at ${path}`)
  const move = ++moves
  const loaded = await fetched(view).catch((error) => {
    // Nobody waits for a page any more once another one is wanted.
    if (move === moves) throw error
  })
  if (!loaded || move !== moves) return undefined
  return shallowReactive({
    id: ++pageCount,
    address,
    path,
    params,
    view: markRaw(loaded),
    settings,
    asker,
    title: settings.title ?? configuration.defaultTitle,
    buttons: (settings.buttons ?? []).map((button) => ({ ...button })),
    lateScans: 0,
    overlays: shallowReactive([]),
    views: shallowReactive([]),
    handlers: { back: [], buttons: {} },
  })
}

// The keyboard belongs to the page that is left.
const leaveFront = () => (document.activeElement as HTMLElement | null)?.blur?.()

const onTop = (page: LivePage) => stack.push(page)

export const openPage = (address: string) => orStay(arrive(address, onTop))

/** Opens a page and gives what it closes with; undefined after Back. */
export const askPage = <Answer>(address: string) =>
  new Promise<Answer | undefined>((resolve, reject) => {
    const arriving = arrive(address, onTop, (answer) => resolve(answer as Answer))
    orStay(arriving, () => resolve(undefined)).catch(reject)
  })

export const replacePage = (address: string) =>
  orStay(arrive(address, (page) => stack.splice(-1, 1, page)))

function startAt(page: LivePage, above: LivePage[] = [], left = nothingParked) {
  openTabs.splice(0, openTabs.length, ...(tabOf(page.path) ? [page] : []))
  stack.splice(0, stack.length, page, ...above)
  parked.value = left
}

/** Closes every page and starts again at this one. */
export const restartAt = (address: string) => arrive(address, (page) => startAt(page))

/** Starts again at a page, and keeps what the user has opened beside the tabs out of reach until he comes back. */
export const interruptAt = (address: string, user: string) =>
  arrive(address, (page) => {
    const pages = stack.filter((open) => !isTab(open) && open.path !== page.path)
    // Who is interrupted once more before he has come back has nothing else open.
    startAt(page, [], pages.length ? { user, pages } : parked.value)
  })

/** Starts again at a page, below those that the same user had open when he was interrupted. */
export const resumeAt = (address: string, user: string) =>
  arrive(address, (page) => {
    const { user: owner, pages } = parked.value
    startAt(page, user === owner ? pages : [])
  })

/** Shows a tab in place of the current one; a tab opened before comes back as it was left. */
export async function switchTab(path: string) {
  const open = openTabs.find((page) => page.path === path)
  if (!open) {
    return orStay(
      arrive(path, (page) => {
        openTabs.push(page)
        stack.splice(0, stack.length, page)
      }),
    )
  }
  moves++
  leaveFront()
  stack.splice(0, stack.length, open)
}

const tabOf = (path: string) => tabs.find((tab) => tab.path === path)

/** Takes one page away, wherever it stands; the last one stays. What it has scanned is stored first. */
export function closePage(page: LivePage, answer?: unknown) {
  const position = stack.indexOf(page)
  if (position < 1) return
  if (hasTurns(page)) {
    afterTurns(page, () => closePage(page, answer))
    return
  }
  page.answer = answer
  moves++
  leaveFront()
  stack.splice(position, 1)
}

async function afterTurns(page: LivePage, go: () => unknown) {
  const end = await endTurns(page)
  // Who would not wait for an answer goes once he has read which codes had none.
  while (end === 'givenUp' && page.views.length > 0)
    await new Promise((resolve) => watch(() => page.views.length, resolve, { once: true }))
  if (end !== 'refused') go()
}

/** Closes a page for the user, unless it keeps itself open. False for the last one. */
export function leavePage(page: LivePage): boolean {
  if (hasTurns(page)) {
    afterTurns(page, () => leavePage(page))
    return true
  }
  if ([...page.handlers.back].reverse().some((handler) => handler() === true)) return true
  if (isRoot(page)) return false
  closePage(page)
  return true
}

export function back() {
  if (frontPage.value) closePage(frontPage.value)
}
