import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { feedback } from '@/screen/feedback'
import ListBody from './ListBody.vue'
import type { PagedRows } from './paging'

test('rows ignore taps for a moment after other rows have taken their place', async () => {
  const list = reactive({ rows: [{ ID: 1 }], total: 1 }) as PagedRows<unknown>
  const stubs = ['van-icon', 'van-button']
  const body = mount(ListBody, { props: { list }, global: { stubs } })
  const takesTaps = async (rows: unknown[]) => {
    list.rows = rows
    await nextTick()
    return !body.find('.moved').exists()
  }
  expect(await takesTaps([{ ID: 1 }])).toBe(true)
  expect(await takesTaps([{ ID: 2 }])).toBe(false)
})

test('a list that fails without an answer takes its indicator along', async () => {
  vi.useFakeTimers()
  const list = reactive({ rows: [], total: -1, busy: false }) as unknown as PagedRows<unknown>
  mount(ListBody, { props: { list }, global: { stubs: ['van-icon', 'van-button'] } })
  const indicatorWhile = async (busy: boolean) => {
    list.busy = busy
    await vi.advanceTimersByTimeAsync(1000)
    return feedback.indicator
  }
  expect(await indicatorWhile(true)).toBe('查询中,请稍后...')
  expect(await indicatorWhile(false)).toBe('')
  vi.useRealTimers()
})
