import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { nextTick, reactive } from 'vue'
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
