import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import { screenComponents } from '@/screen/components'
import DateTimeField from './DateTimeField.vue'
import DragButton from './drag-button.vue'
import DateRangeField from './list/DateRangeField.vue'
import QPicker from './q-picker.vue'
import QPickerDate from './q-picker-date.vue'
import QSearchCheckbox from './q-search-checkbox.vue'

// The app was started before the network set the clock.
vi.hoisted(() => vi.setSystemTime('2015-01-01'))
const stored = vi.hoisted(() => new Map<string, unknown>())
vi.mock('@/platform/storage', () => ({
  storage: {
    get: (key: string) => stored.get(key),
    set: (key: string, value: object) => stored.set(key, { ...value }),
  },
}))

const global = { plugins: [Vant, screenComponents] }
const slots = { default: '<p>field</p>' }

test('a picker opens at its value, also at one that came later, and hands over the text of its row', async () => {
  const picker = mount(QPicker, { props: { columns: [] as string[] }, slots, global })
  await picker.setProps({ value: '二级', columns: ['一级', '二级', '三级'] })
  await picker.find('p').trigger('click')
  expect(picker.find('.van-picker-column__item--selected').text()).toBe('二级')
  await picker.findAll('.van-picker-column__item')[2].trigger('click')
  await picker.find('.van-picker__confirm').trigger('click')
  expect(picker.emitted('update:value')).toEqual([['三级']])
})

test('a date comes whole and in its parts', async () => {
  const picker = mount(QPickerDate, { props: { value: '2024-03-02' }, slots, global })
  await picker.find('p').trigger('click')
  await picker.find('.van-picker__confirm').trigger('click')
  expect(picker.emitted('update:value')).toEqual([['2024-03-02']])
  expect(picker.emitted('changed')).toEqual([[['2024', '03', '02']]])
})

test('the last day that is offered can be chosen in America, too', async () => {
  vi.stubEnv('TZ', 'America/New_York')
  const props = { value: '2026-12-29', max: '2026-12-29' }
  const picker = mount(QPickerDate, { props, slots, global })
  await picker.find('p').trigger('click')
  await picker.find('.van-picker__confirm').trigger('click')
  expect(picker.emitted('update:value')).toEqual([['2026-12-29']])
  vi.unstubAllEnvs()
})

test.each<[Component, object]>([
  [DateTimeField, { label: '运输时间', modelValue: '' }],
  [DateRangeField, { modelValue: { STime: '', ETime: '' } }],
])('a picker opens at today once a clock that was years behind is right', async (field, props) => {
  vi.setSystemTime('2026-12-29T12:00')
  const picker = mount(field, { props, global })
  await picker.find('.van-field').trigger('click')
  const chosen = picker.findAll('.van-picker-column__item--selected').map((item) => item.text())
  expect(chosen.slice(0, 3)).toEqual(['2026', '12', '29'])
})

test('a multi-choice filter emits every change', async () => {
  const [open, running] = [
    { name: '待处理', value: 0 },
    { name: '排产中', value: 1 },
  ]
  const filter = mount(QSearchCheckbox, { props: { datas: [open, running] }, global })
  const field = () => filter.find('textarea').element.value
  await filter.find('.van-field').trigger('click')
  const boxes = filter.findAll('.choice-row')
  await boxes[0].trigger('click')
  await boxes[1].trigger('click')
  expect(filter.emitted('changed')?.[1]).toEqual([
    {
      values: [0, 1],
      valueStr: '0,1',
      names: ['待处理', '排产中'],
      nameStr: '待处理,排产中',
      items: [open, running],
    },
  ])
  expect(field()).toBe('待处理,排产中')
  await boxes[0].trigger('click')
  await boxes[1].trigger('click')
  expect(filter.emitted('changed')?.[3]).toEqual([
    { values: [], valueStr: '', names: [], nameStr: '', items: [] },
  ])
  expect(field()).toBe('')
})

test('the scan button stays in reach and where it was left', async () => {
  Object.assign(window, { innerHeight: 640 })
  vi.spyOn(document.body, 'clientWidth', 'get').mockReturnValue(360)
  for (const side of ['offsetWidth', 'offsetHeight'] as const) {
    vi.spyOn(HTMLElement.prototype, side, 'get').mockReturnValue(60)
  }
  const place = async (isDock = false) => {
    const button = mount(DragButton, { props: { existTabBar: true, isDock }, global })
    await button.vm.$nextTick()
    const { style } = button.element as HTMLElement
    const drag = async (...fingers: [clientX: number, clientY: number][]) => {
      const touches = fingers.map(([clientX, clientY]) => ({ clientX, clientY }))
      await button.trigger('touchmove', { touches })
      await button.trigger('touchend')
    }
    return { at: () => [style.left, style.top], drag }
  }

  const first = await place()
  expect(first.at()).toEqual(['150px', '520px'])
  await first.drag([100, 100], [200, 200])
  expect(first.at()).toEqual(['150px', '520px'])
  await first.drag([360, -50])
  expect(first.at()).toEqual(['330px', '10px'])

  const next = await place(true)
  expect(next.at()).toEqual(['330px', '10px'])
  await next.drag([100, 900])
  expect(next.at()).toEqual(['10px', '520px'])
})
