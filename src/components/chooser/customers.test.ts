import { flushPromises, mount } from '@vue/test-utils'
import Vant from 'vant'
import { expect, test, vi } from 'vitest'
import { screenComponents } from '@/screen/components'
import QPopupCustomer from '../q-popup-customer.vue'
import QPopupDealers from '../q-popup-dealers.vue'

const ArrayData = [1, 2].map((ID) => ({ ID, SalerName: '周立新便利店' }))
vi.mock('@/utils/servers/request', () => ({
  Post: async () => ({ ArrayData, TotalCount: 2, CurrentPageSize: 10, CurrentPageNum: 1 }),
}))

test.each([
  ['customers', QPopupCustomer],
  ['dealers', QPopupDealers],
])('%s of the same name are distinguished by their ids', async (_, Chooser) => {
  const chooser = mount(Chooser, {
    props: { value: '周立新便利店', id: '2' },
    global: { plugins: [Vant, screenComponents] },
  })
  chooser.vm.open()
  await flushPromises()
  const rows = chooser.findAll('.choice-row')
  expect(rows.map((row) => row.attributes('aria-checked'))).toEqual(['false', 'true'])
  await rows[0].trigger('click')
  expect(chooser.emitted('update:id')).toEqual([[1]])
})
