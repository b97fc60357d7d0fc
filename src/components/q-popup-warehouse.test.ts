import { flushPromises, mount } from '@vue/test-utils'
import Vant from 'vant'
import { expect, test, vi } from 'vitest'
import { screenComponents } from '@/screen/components'
import QPopupWarehouse from './q-popup-warehouse.vue'

const ArrayData = [1, 2, 3].map((ID) => ({ ID, Name: '成品库' }))
vi.mock('@/utils/servers/request', () => ({
  Post: async () => ({ ArrayData, TotalCount: 3, CurrentPageSize: 10, CurrentPageNum: 1 }),
}))

test("warehouses of the same name are distinguished, a refused one isn't chosen, and a second tap clears the choice", async () => {
  const chooser = mount(QPopupWarehouse, {
    props: {
      value: '成品库',
      id: '2',
      required: true,
      refuse: ({ ID }) => ID === 3 && '调拨库房不能相同',
    },
    global: { plugins: [Vant, screenComponents] },
  })
  chooser.vm.open()
  await flushPromises()
  const rows = chooser.findAll('.choice-row')
  expect(rows.map((row) => row.attributes('aria-checked'))).toEqual(['false', 'true', 'false'])
  await rows[2].trigger('click')
  expect(chooser.emitted()).not.toHaveProperty('update:id')
  await rows[0].trigger('click')
  expect(chooser.emitted('update:id')).toEqual([[1]])
  await rows[1].trigger('click')
  expect(chooser.emitted('update:id')).toEqual([[1], [null]])
})
