import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import { type Component, defineComponent, h, nextTick, ref } from 'vue'
import {
  address,
  ask,
  askPage,
  askText,
  configurePages,
  events,
  frontPage,
  interruptAt,
  openPage,
  pressBack,
  restartAt,
  resume,
  resumeAt,
  showView,
  switchTab,
  tell,
  toast,
  usePage,
} from '.'
import { feedback, masked, showLoading } from './feedback'
import { livePages } from './pageStack'
import ScreenPopup from './ScreenPopup.vue'
import ScreenRoot from './ScreenRoot.vue'

type Page = ReturnType<typeof usePage>

/** The pages opened so far, by path. */
const opened: Record<string, Page> = {}
const log: string[] = []

const plain = (path: string, setup: (page: Page) => void = () => {}): Component =>
  defineComponent({
    setup() {
      const page = usePage()
      opened[path] = page
      setup(page)
      return () => h('p', path)
    },
  })

/** Addresses of the forms in which something was typed. */
const typedPages = new Set<string>()

const popupOpen = ref(false)
let keepOpen = false

const views: Record<string, () => Promise<Component>> = {
  '/home': async () =>
    plain('/home', (page) => {
      page.onShow(() => log.push('home shown'))
    }),
  '/other': async () => plain('/other'),
  '/slow': () => new Promise((resolve) => setTimeout(resolve, 20, plain('/slow'))),
  '/form': async () =>
    plain('/form', (page) => {
      page.on('ReloadApplications', () => log.push('form reloaded'))
      page.guardInput(
        () => typedPages.has(page.address),
        () => log.push('asked to leave'),
      )
    }),
  '/popup': async () =>
    defineComponent(() => {
      usePage().onBackPress(() => keepOpen)
      return () =>
        h(ScreenPopup, {
          show: popupOpen.value,
          'onUpdate:show': (show: boolean) => {
            popupOpen.value = show
          },
        })
    }),
}

let isConnected = true
views['/scanning'] = async () => {
  if (!isConnected) throw new TypeError('Failed to fetch')
  views['/scanning'] = async () => plain('/scanning')
  return plain('/scanning')
}
views['/tasks'] = async () => plain('/tasks')

const tab = { text: '', icon: '', iconOfCurrent: '' }
configurePages({
  pages: {
    ...Object.fromEntries([...Object.keys(views), '/planned'].map((path) => [path, {}])),
    '/tasks': { preloads: ['/scanning'] },
  },
  tabs: [
    { path: '/home', ...tab },
    { path: '/other', ...tab },
  ],
  defaultTitle: 'App',
  load: (path) => views[path]?.(),
})
mount(ScreenRoot, { global: { plugins: [Vant] }, attachTo: document.body })

const paths = () => livePages.value.map((page) => page.path)

beforeEach(async () => {
  typedPages.clear()
  await restartAt('/home')
  await nextTick()
  log.length = 0
})

test('a page receives its parameters exactly as they were passed', async () => {
  const text = 'http://t/?c=1&x=#100% 汉'
  await openPage(address('/form?Type=2', { text, none: null }))
  await nextTick()
  expect(opened['/form'].params).toEqual({ Type: '2', text, none: '' })
})

test('two quick taps open one page, and a page that does not exist opens none', async () => {
  await Promise.all([openPage('/slow'), openPage('/slow')])
  expect(paths()).toEqual(['/home', '/slow'])
  await expect(openPage('/planned')).rejects.toThrow()
  await expect(openPage('/unknown')).rejects.toThrow()
  expect(paths()).toEqual(['/home', '/slow'])
})

test('without a connection a page stays away, unless one that leads to it has loaded it', async () => {
  isConnected = false
  await openPage('/scanning')
  expect(await askPage('/scanning')).toBeUndefined()
  expect([paths(), feedback.toast]).toEqual([['/home'], '页面加载失败，请检查网络后重试'])
  await expect(restartAt('/scanning')).rejects.toThrow('Failed to fetch')
  isConnected = true
  await openPage('/tasks')
  isConnected = false
  await openPage('/scanning')
  expect(paths()).toEqual(['/home', '/tasks', '/scanning'])
})

test('going back while a page is still loading keeps it away', async () => {
  await openPage('/form')
  const opening = openPage('/slow')
  pressBack()
  await opening
  expect(paths()).toEqual(['/home'])
})

test('a page closes itself only, also when another lies above it or it is gone', async () => {
  await openPage('/form')
  await nextTick()
  const form = opened['/form']
  await openPage('/popup')
  form.close()
  form.close()
  expect(paths()).toEqual(['/home', '/popup'])
  pressBack()
  await nextTick()
  expect(log).toEqual(['home shown'])
})

test('a tab comes back as it was left', async () => {
  const [home] = livePages.value
  await switchTab('/other')
  expect(frontPage.value?.path).toBe('/other')
  await switchTab('/home')
  expect(frontPage.value).toBe(home)
})

/** Opens a page and waits until it is set up. */
async function open(address: string) {
  await openPage(address)
  await nextTick()
  return frontPage.value
}

test("interrupted users get back what they have typed, and other users don't see it", async () => {
  typedPages.add('/form?typed')
  await open('/form?below')
  await open('/other')
  const form = await open('/form?typed')
  await open('/form?empty')
  await interruptAt('/other', 'shen')
  await interruptAt('/other', '')
  pressBack()
  expect(frontPage.value?.path).toBe('/other')

  await resumeAt('/home', 'han')
  expect(frontPage.value?.path).toBe('/home')
  await nextTick()
  events.emit('ReloadApplications')
  expect(log).not.toContain('form reloaded')

  await resumeAt('/home', 'shen')
  expect(frontPage.value).toBe(form)
  events.emit('ReloadApplications')
  expect(log).toContain('form reloaded')
  pressBack()
  expect(log).toContain('asked to leave')
  typedPages.clear()
  // The form below stays, as it may be waiting for what is typed above.
  for (const address of ['/form?below', '/home']) {
    pressBack()
    expect(frontPage.value?.address).toBe(address)
  }
})

test('an interruption dismisses questions, as the work that waits for them would hold up others', async () => {
  for (const address of ['/form', '/other']) {
    typedPages.add('/form')
    await open(address)
    const answer = ask({ message: '?' })
    await nextTick()
    await interruptAt('/home', 'shen')
    expect(await answer).toBe('dismissed')
  }
})

test('a form that was sent while its user was away stays closed', async () => {
  typedPages.add('/form')
  await open('/form')
  await interruptAt('/home', 'shen')
  typedPages.clear()
  resume('shen')
  expect(frontPage.value?.path).toBe('/home')
})

test("pages of users who don't come back are closed eventually", async () => {
  typedPages.add('/form')
  const users = ['shen', 'han', 'lu', 'qiao', 'tang', 'wei']
  for (const user of users) {
    await open('/form')
    await interruptAt('/other', user)
  }
  expect(paths().filter((path) => path === '/form')).toHaveLength(users.length - 1)
  for (const user of users) await resumeAt('/home', user)
})

test('Back closes one thing a press: the question, the popup, the page; then it leaves the app', async () => {
  await openPage('/popup')
  await nextTick()
  popupOpen.value = true
  await nextTick()
  const answer = ask({ message: '?' })
  await nextTick()
  expect(pressBack()).toBe(true)
  expect(await answer).toBe('dismissed')
  expect(popupOpen.value).toBe(true)
  expect(pressBack()).toBe(true)
  expect(popupOpen.value).toBe(false)
  await nextTick()
  keepOpen = true
  expect(pressBack()).toBe(true)
  expect(paths()).toEqual(['/home', '/popup'])
  keepOpen = false
  expect(pressBack()).toBe(true)
  expect(paths()).toEqual(['/home'])
  expect(pressBack()).toBe(false)
})

test.each([
  ['question', 'alertdialog', () => ask({ message: '?' })],
  ['popup', 'dialog', () => showView(() => h(ScreenPopup, { show: true }), {})],
])('a %s takes the keys, and gives them back', async (_, role, open) => {
  const button = document.createElement('button')
  document.querySelector('[data-front] > main')?.append(button)
  button.focus()
  const answer = open()
  await nextTick()
  expect(document.activeElement?.getAttribute('role')).toBe(role)
  pressBack()
  await answer
  expect(document.activeElement).toBe(button)
})

test('a page that opens takes the keys, and the one below goes on where it was', async () => {
  const front = () => document.querySelector('[data-front] > main')
  const below = front()?.appendChild(document.createElement('button'))
  below?.focus()
  await openPage('/other')
  await nextTick()
  expect(document.activeElement).toBe(front())
  pressBack()
  await nextTick()
  expect(document.activeElement).toBe(below)
  // Not on the tab that led away.
  document.querySelector<HTMLElement>('[data-front] > nav button')?.focus()
  await switchTab('/other')
  await switchTab('/home')
  await nextTick()
  expect(document.activeElement).toBe(below)
  below?.remove()
})

test('Enter answers a question, but not while it ends a composition', async () => {
  const answer = askText({ title: '', message: '', placeholder: '1', confirmText: '1', enter: 0 })
  await nextTick()
  const field = document.querySelector<HTMLInputElement>('[role=alertdialog] input')
  const press = (isComposing: boolean) =>
    field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing, bubbles: true }))
  press(true)
  if (field) field.value = 'K04'
  field?.dispatchEvent(new Event('input'))
  press(false)
  expect(await answer).toBe('K04')
})

test('a question has the lines of its message, however they are separated', async () => {
  const answer = ask({ message: '1\r\n\r\n2\n3' })
  await nextTick()
  const lines = document.querySelectorAll('[role=alertdialog] p > span')
  expect([...lines].map((line) => line.textContent?.trim())).toEqual(['1', '', '2', '3'])
  pressBack()
  await answer
})

test('a question ends unanswered with its page, a notice goes on', async () => {
  await openPage('/form')
  await nextTick()
  const answers = Promise.all([ask({ message: '1' }), tell({ message: '2' })])
  await nextTick()
  opened['/form'].close()
  expect(await answers).toEqual(['dismissed', undefined])
})

test('a mask ends with its own work only, and holds Back', async () => {
  let finish = () => {}
  const work = masked(
    'saving',
    () =>
      new Promise<void>((resolve) => {
        finish = resolve
      }),
  )
  await masked('other', async () => {})
  showLoading('loading')
  toast('done')
  expect(feedback.indicator).toBe('')
  expect(feedback.masks.map((mask) => mask.text)).toEqual(['saving'])
  expect(pressBack()).toBe(true)
  finish()
  await work
  expect(feedback.masks).toEqual([])
})

test('a toast stays on what the same touch opens, and leaves for the next', async () => {
  const touch = () => dispatchEvent(new Event('pointerdown'))
  touch()
  toast('choose one first')
  await openPage('/other')
  expect(feedback.toast).toBe('choose one first')
  touch()
  await openPage('/form')
  expect(feedback.toast).toBe('')
})

test("a page's subscription ends with the page and takes no other listener away", async () => {
  const elsewhere = vi.fn()
  const stop = events.on('ReloadApplications', elsewhere)
  await openPage('/form')
  await nextTick()
  pressBack()
  await nextTick()
  events.emit('ReloadApplications')
  expect(elsewhere).toHaveBeenCalledOnce()
  expect(log).toEqual(['home shown'])
  stop()
})
