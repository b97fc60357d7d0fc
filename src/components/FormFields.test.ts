import { mount } from '@vue/test-utils'
import Vant, { Field } from 'vant'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { reportUploads } from '@/utils/files/uploads'
import { useForm } from '@/utils/forms/form'
import FormFields from './FormFields.vue'

vi.mock('@/screen', async (original) => ({
  ...(await original<typeof import('@/screen')>()),
  usePage: () => ({
    address: '',
    params: {},
    isFront: ref(true),
    guardInput() {},
    onTimePassed() {},
    lockWhile() {},
    close() {},
  }),
  waitFor: async () => false,
}))

const Sending = defineComponent(() => {
  reportUploads(ref({ total: 1, ended: 0, failed: false }))
  return () => null
})

test('each of two forms in one component waits for its own pictures', async () => {
  const save = vi.fn(async (_fields: { name: string }) => {})
  const forms = [] as ReturnType<typeof useForm<{ name: string }>>[]
  mount(
    defineComponent(() => {
      for (const name of ['with', 'without']) forms.push(useForm(() => ({ name }), { save }))
      const [first, second] = forms
      return () => [
        h(FormFields, { form: first }, () => h(Sending)),
        h(FormFields, { form: second }),
      ]
    }),
    { global: { plugins: [Vant] } },
  )
  for (const { submit } of forms) await submit()
  expect(save.mock.calls).toEqual([[{ name: 'without' }]])
})

test('a refused form scrolls to its first invalid field', async () => {
  const save = vi.fn(async () => {})
  let form = {} as ReturnType<typeof useForm<object>>
  const shown = mount(
    defineComponent(() => {
      form = useForm(() => ({}), { save })
      const rules = [{ validator: () => '最多可退3箱' }]
      return () => h(FormFields, { form }, () => [h(Field), h(Field, { name: 'count', rules })])
    }),
    { global: { plugins: [Vant] } },
  )
  const scrolled = vi.fn(function (this: Element) {
    return this.textContent
  })
  Element.prototype.scrollIntoView = scrolled
  await form.submit()
  expect(scrolled).toHaveReturnedWith('最多可退3箱')
  expect(save).not.toHaveBeenCalled()
  shown.unmount()
})
