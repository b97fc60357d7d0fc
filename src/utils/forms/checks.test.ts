import { beforeEach, expect, test } from 'vitest'
import { allHold } from './checks'

const field = (label: string, content = '<input>') =>
  `<div class="van-field"><label class="van-field__label">${label}</label>${content}</div>`
const line = (id: string) =>
  `<article class="record-card" id="${id}">${field('售价(元/袋)')}</article>`

beforeEach(() => {
  document.body.innerHTML = [
    field('批次号'),
    field('产品'),
    field('上级产品', '<input readonly>'),
    field('负责人', '<input disabled>'),
    field('检查结果', ''),
    line('first line'),
    line('second line'),
  ].join('')
})

/** Returns the label of the field that was focused or tapped, after the id of its line. */
async function shownBy(message: string, lead?: string | number) {
  const shown: string[] = []
  const note = ({ target }: Event) => {
    const field = (target as Element).closest('.van-field')
    const line = field?.closest('.record-card')?.id
    shown.push([line, field?.querySelector('label')?.textContent].filter(Boolean).join(' '))
  }
  document.body.onclick = note
  document.body.addEventListener('focusin', note, { once: true })
  await allHold([[false, message, lead]], document.body, () => {})
  document.body.removeEventListener('focusin', note)
  return shown
}

test.each([
  ['请输入批次号', undefined, '批次号'],
  ['负责人不可为空', undefined, '负责人'],
  ['请选择上级产品', undefined, '上级产品'],
  ['请选择产品', undefined, '产品'],
  ['检查结果【不合格】情况下需输入备注信息', undefined, '检查结果'],
  ['请选择仓管', '负责人', '负责人'],
  ['请填写【苹果醋】的售价', 1, 'second line 售价(元/袋)'],
])('%s (%s) leads to %s', async (message, lead, shown) => {
  expect(await shownBy(message, lead)).toEqual([shown])
})

test('a message that names no field opens none', async () => {
  expect(await shownBy('领料已全部投完')).toEqual([])
  expect(await shownBy('请配置【苹果醋】出库批次', 1)).toEqual([])
})
