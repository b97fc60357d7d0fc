import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h } from 'vue'
import { showField } from '@/utils/forms/showField'
import FoldedFields from './FoldedFields.vue'

test('a field is unfolded before it gets the focus', async () => {
  const group = mount(FoldedFields, {
    props: { title: '其它信息' },
    slots: { default: () => h('input') },
    global: { stubs: ['van-cell'] },
  })
  expect(group.classes()).toContain('closed')
  await showField(group.get('input').element)
  expect(group.classes()).not.toContain('closed')
})
