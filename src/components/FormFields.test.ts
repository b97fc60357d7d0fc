import { mount } from '@vue/test-utils'
import Vant, { Field } from 'vant'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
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

test('required fields are marked, also those that depend on others or appear late', async () => {
  let form = {} as ReturnType<typeof useForm<{ result: string; remark: string }>>
  const isLate = ref(false)
  const shown = mount(
    defineComponent(() => {
      form = useForm(() => ({ result: '正常', remark: '' }), {
        checks: ({ result, remark }) => [
          [result === '正常' || remark, '请输入备注'],
          ['today', '请选择日期'],
          ['', '请选择结果', () => {}],
        ],
        save: async () => {},
      })
      const labels = () => ['结果', '备注', ...(isLate.value ? ['日期'] : [])]
      return () => h(FormFields, { form }, () => labels().map((label) => h(Field, { label })))
    }),
    { global: { plugins: [Vant] } },
  )
  const marked = () => shown.findAll('[data-required]').map((field) => field.text())
  await nextTick()
  expect(marked()).toEqual([])
  form.fields.value.result = '异常'
  await vi.waitFor(() => expect(marked()).toEqual(['备注']))
  isLate.value = true
  await vi.waitFor(() => expect(marked()).toEqual(['备注', '日期']))
})
