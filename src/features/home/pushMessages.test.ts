import { expect, test, vi } from 'vitest'
import { nextTick, type Ref } from 'vue'
import { push } from '@/platform/push'
import { frontPage } from '@/screen'
import { ToUrl } from '@/utils/navigation'
import { readPayload, receivePushMessages } from './pushMessages'

vi.mock('@/platform/push', () => ({ push: { onMessage: vi.fn() } }))
vi.mock('@/screen', async () => ({ frontPage: (await import('vue')).ref(), toast: vi.fn() }))
vi.mock('@/utils/navigation', () => ({ ToUrl: vi.fn() }))

test.each([
  ['pairs', { payload: 'Page:Notics;Id:5' }, { Page: 'Notics', Id: '5' }],
  [
    'a key alone, an empty key, a later value',
    { payload: ' Page ;:x;Id:1;Id: 2 :3' },
    { Page: '', Id: '2' },
  ],
  ['two characters', { payload: '{}' }, {}],
  [
    'an object as people write it',
    {
      payload: 'long enough',
      type: 'receive',
      content: "{Page: 'Notics', Id : 5, Text:'a \"b\"'}",
    },
    { Page: 'Notics', Id: 5, Text: 'a "b"' },
  ],
  ['an object that is none', { payload: 'long enough', type: 'receive', content: '{Page' }, {}],
  [
    'pairs of an iOS notification',
    { payload: 'Page:Notics', aps: {}, type: 'receive' },
    { Page: 'Notics' },
  ],
])('reads %s', (_, message, payload) => expect(readPayload(message)).toEqual(payload))

test('the notices that a message asks for follow the login', async () => {
  vi.useFakeTimers()
  const front = frontPage as Ref<unknown>
  receivePushMessages()
  const [[receive]] = vi.mocked(push.onMessage).mock.calls
  receive({ payload: 'Page:Notics' }, true)
  receive({ payload: 'Page:Others' }, true)
  front.value = { path: '/pages/Login' }
  vi.advanceTimersByTime(500)
  await nextTick()
  expect(ToUrl).not.toHaveBeenCalled()
  front.value = { path: '/pages/Tabbar/Home' }
  await nextTick()
  expect(ToUrl).toHaveBeenCalledExactlyOnceWith('/pages/Tabbar/StoreNotic')

  front.value = { path: '/pages/Collect/DoLevelPreCodeTask', handlers: { scan() {} } }
  receive({ payload: 'Page:Notics' }, false)
  vi.advanceTimersByTime(500)
  expect(ToUrl).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
