import { expect, test, vi } from 'vitest'

vi.mock('@/platform/push', () => ({ push: {} }))
vi.mock('./pageFunctions', () => ({ ToUrl: vi.fn() }))
const { readPayload } = await import('./pushMessages')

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
