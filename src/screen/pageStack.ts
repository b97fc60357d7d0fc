import { type Component, computed, markRaw, reactive, ref, shallowReactive, watch } from 'vue'
import { type PageParams, readAddress } from './address'
import { endOldToast, feedback, type Mask, toast } from './feedback'
import { leaveField } from './keyboard'
import { finishScans, hasPendingScans } from './scanQueue'
import type { OpenView } from './views'

/**
 * Decides at once what a scan is for. The returned work runs after that of earlier scans, and returns the
 * reason if the scan is refused.
 */
type TakeScan = (text: string) => (() => unknown) | undefined

export interface TitleButton {
  icon?: string
  text?: string
  left?: boolean
  badge?: number
  hidden?: boolean
}

/** The entry of a page in the table of pages. */
export interface PageSettings {
  /** If absent, the app's default title. If empty, the page sets it itself. */
  title?: string
  buttons?: TitleButton[]
  /** The page can be pulled down to reload it. */
  refresh?: boolean
  /** Placeholder of the search field in the title bar. If absent, there is no such field. */
  search?: string
  /** Aligns the title left, to make room for wide buttons. */
  titleLeft?: boolean
  /** The page draws its own title bar. */
  noTitleBar?: boolean
  /** Pages that load with this one, so that they open even if the connection is gone by then. */
  preloads?: string[]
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
  /** Set by overlays that take scans themselves. */
  scan?: TakeScan
  /** Masks that were shown when the overlay opened. */
  coveredMasks?: Mask[]
}

export interface LivePage {
  readonly id: number
  readonly address: string
  readonly path: string
  readonly params: PageParams
  readonly view: Component
  readonly settings: PageSettings
  /** Receives the answer of the page. */
  readonly asker?: (answer: unknown) => void
  answer?: unknown
  title: string
  buttons: TitleButton[]
  /** Nothing on the page can be changed for now. */
  isLocked?: boolean
  /** How many scans have been waiting for longer than `NOTICEABLE_WAIT_MS`. */
  lateScans: number
  /** Everything that is open over the page, the topmost last. */
  readonly overlays: Overlay[]
  /** Dialogs and other views over the page, the topmost last. */
  readonly views: OpenView[]
  readonly handlers: {
    back: (() => unknown)[]
    /** Of each form on the page: whether something was typed that would be lost with the page. */
    hasInput: (() => boolean)[]
    refresh?: () => unknown
    /** Handlers of the title bar's buttons, by text. */
    buttons: Record<string, (() => unknown) | undefined>
    search?: (keyword: string) => void
    scan?: TakeScan
  }
}

interface Configuration {
  pages: Record<string, PageSettings>
  tabs: Tab[]
  defaultTitle: string
  /** Loads the component of a page; undefined if there is none. */
  load: (path: string) => Promise<Component> | undefined
  /** Loads the whole table of pages, once a page is opened that this one lacks. */
  more?: () => Promise<Configuration>
}

let configuration: Configuration
let pageCount = 0
let moves = 0
const arrivals = ref(0)

export const isPageArriving = computed(() => arrivals.value > 0)

const stack = shallowReactive<LivePage[]>([])
const openTabs = shallowReactive<LivePage[]>([])
/** Pages that are set aside until their user is back, by user. Who was interrupted last comes last. */
const parked = shallowReactive(new Map<string, LivePage[]>())
/** Several people share a handheld, but the pages of those who never come back must not fill its memory. */
const MOST_PARKED = 5
export const tabs = reactive<Tab[]>([])

export const frontPage = computed<LivePage | undefined>(() => stack[stack.length - 1])
/** The mask to show. A question that masked work asks covers the mask of that work. */
export const frontMask = computed(() => {
  const below = new Set(frontPage.value?.overlays.flatMap(({ coveredMasks = [] }) => coveredMasks))
  return feedback.masks.filter((mask) => !below.has(mask)).pop()
})
export const isTab = (page: LivePage) => openTabs.includes(page)
/** Whether the page is set aside. It must neither read nor hear anything, as someone else may be signed in. */
export const isParked = (page: LivePage) =>
  [...parked.values()].some((pages) => pages.includes(page))
export const isRoot = (page: LivePage) => stack[0] === page

/** All pages that exist, in a stable order, so that none is ever moved in the DOM. */
export const livePages = computed(() =>
  [...new Set([...openTabs, ...stack, ...[...parked.values()].flat()])].sort((a, b) => a.id - b.id),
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
 * Loads a page and passes it to `place`, unless the user or the app has gone elsewhere meanwhile: of two
 * quick taps, only the last opens something.
 */
async function arrive(address: string, place: (page: LivePage) => void, asker?: LivePage['asker']) {
  arrivals.value++
  try {
    const page = await load(address, asker)
    if (!page) return asker?.(undefined)
    leaveField()
    endOldToast()
    place(page)
    // A page that can't be loaded now is loaded when it is opened.
    for (const path of page.settings.preloads ?? []) configuration.load(path)?.catch(() => {})
  } finally {
    arrivals.value--
  }
}

/** Thrown when an existing page can't be downloaded. The next tap may succeed. */
class NotLoaded extends Error {}

const fetched = <Part>(part: Promise<Part>) =>
  part.catch((cause) => {
    throw new NotLoaded(String(cause), { cause })
  })

/** If the next page can't be downloaded, keeps the user on the current one and tells them. */
const orStay = (arriving: Promise<unknown>, stay?: () => void) =>
  arriving.catch((error) => {
    if (!(error instanceof NotLoaded)) throw error
    console.warn(error)
    toast.bad('页面加载失败，请检查网络后重试')
    stay?.()
  })

/** Returns undefined if the user or the app has gone elsewhere meanwhile. */
async function load(address: string, asker?: LivePage['asker']): Promise<LivePage | undefined> {
  const { path, params } = readAddress(address)
  if (!configuration.pages[path] && configuration.more)
    configurePages(await fetched(configuration.more()))
  const settings = configuration.pages[path]
  const view = settings && configuration.load(path)
  if (!view) throw new Error(`There is no page at ${path}`)
  const move = ++moves
  const loaded = await fetched(view).catch((error) => {
    // Once another page is wanted, the failure doesn't matter.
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
    handlers: { back: [], hasInput: [], buttons: {} },
  })
}

const onTop = (page: LivePage) => stack.push(page)

export const openPage = (address: string) => orStay(arrive(address, onTop))

/** Opens a page and returns the answer that it closes with; undefined after Back. */
export const askPage = <Answer>(address: string) =>
  new Promise<Answer | undefined>((resolve, reject) => {
    const arriving = arrive(address, onTop, (answer) => resolve(answer as Answer))
    orStay(arriving, () => resolve(undefined)).catch(reject)
  })

export const replacePage = (address: string) =>
  orStay(arrive(address, (page) => stack.splice(-1, 1, page)))

function startAt(page: LivePage, above: LivePage[] = []) {
  openTabs.splice(0, openTabs.length, ...(tabOf(page.path) ? [page] : []))
  stack.splice(0, stack.length, page, ...above)
}

/** Whether the user has typed something on a page and not sent it. */
const hasInput = ({ handlers }: LivePage) => handlers.hasInput.some((has) => has())

export const hasUnsentInput = () => livePages.value.some(hasInput)

/** Returns the pages with typed input, and the forms below them, which may take over what was typed. */
function withInput(pages: LivePage[]) {
  const last = pages.map(hasInput).lastIndexOf(true)
  return pages.slice(0, last + 1).filter(({ handlers }) => handlers.hasInput.length > 0)
}

/** Sets pages aside. Dismisses their questions, as the work that waits for the answers may hold up others. */
function park(pages: LivePage[], user: string) {
  for (const view of pages.flatMap(({ views }) => views)) view.close()
  if (pages.length) parked.set(user, [...takeParked(user), ...pages])
  for (const [longestGone] of [...parked].slice(0, -MOST_PARKED)) parked.delete(longestGone)
}

function takeParked(user: string) {
  const pages = parked.get(user) ?? []
  parked.delete(user)
  return withInput(pages)
}

/** Closes all pages of the current user and starts over at this one. */
export const restartAt = (address: string) => arrive(address, (page) => startAt(page))

/**
 * Starts over at a page, and sets aside what the user has typed until they are back. All other pages are
 * closed, as their content is on this device or the servers, and is read again when they are opened.
 */
export const interruptAt = (address: string, user: string) =>
  arrive(address, (page) => {
    park(withInput(stack), user)
    startAt(page)
  })

/** Starts over at a page, below those that were set aside when the same user was interrupted. */
export const resumeAt = (address: string, user: string, stay?: () => void) =>
  orStay(
    arrive(address, (page) => startAt(page, takeParked(user))),
    stay,
  )

export const parkedUsers = () => [...parked.keys()]

/**
 * Brings back what was set aside for a user who is signed in already, but worked elsewhere meanwhile. Returns
 * false if there is nothing.
 */
export function resume(user: string): boolean {
  const pages = takeParked(user)
  if (!pages.length) return false
  moves++
  leaveField()
  stack.push(...pages)
  return true
}

/** Switches to a tab. One that was open before comes back as it was left. */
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
  leaveField()
  stack.splice(0, stack.length, open)
}

const tabOf = (path: string) => tabs.find((tab) => tab.path === path)

/** Closes a page, wherever it is in the stack, after storing what it has scanned. The last page stays. */
export function closePage(page: LivePage, answer?: unknown) {
  const position = stack.indexOf(page)
  if (position < 1) return
  if (hasPendingScans(page)) {
    onceScansFinished(page, () => closePage(page, answer))
    return
  }
  page.answer = answer
  moves++
  leaveField()
  stack.splice(position, 1)
}

async function onceScansFinished(page: LivePage, go: () => unknown) {
  const end = await finishScans(page)
  // Users who stopped waiting for answers leave once they have read which codes got none.
  while (end === 'givenUp' && page.views.length > 0)
    await new Promise((resolve) => watch(() => page.views.length, resolve, { once: true }))
  if (end !== 'refused') go()
}

/** Closes a page for the user, unless it keeps itself open. Returns false for the last one. */
export function leavePage(page: LivePage): boolean {
  if (hasPendingScans(page)) {
    onceScansFinished(page, () => leavePage(page))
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
