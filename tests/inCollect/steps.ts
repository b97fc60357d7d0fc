import type { LedgerEntry } from '../../server/company/goods'
import { makeCode } from '../../src/records/codeLayout'
import type { CodeType } from '../../src/records/device'
import { type App, expect } from '../harness'
import { answer, button, openEntry } from '../steps'

export const choosePlan = ({ front }: App, product: string) =>
  front.getByRole('article').filter({ hasText: product }).first().click()

/** Product of the plan for one carton with two boxes of three bags each. */
export const cookies = '核桃桃酥'

export const label = (Level: number, serial: number, ProductNum = 1001) =>
  makeCode({ ProductNum, Level, serial })
export const bags = [1, 2, 3, 4, 5, 6].map((serial) => label(1, serial))
export const boxes = [label(2, 1), label(2, 2)]
export const carton = label(3, 1)

/** Signs in, takes the plan and opens its scanning screen. */
export async function startCollecting(app: App, codeType?: CodeType) {
  await app.login()
  await openEntry(app, '生产采集')
  await button(app, '同步线上任务').click()
  await choosePlan(app, cookies)
  if (codeType) {
    await app.front.getByPlaceholder('选择扫描二维码的类型').click()
    await app.front.getByRole('radio', { name: codeType }).click()
  }
  await button(app, '确认创建').click()
  await answer(app, '返回')
  await button(app, '开始采集').click()
  await expect(app.front.locator('.total')).toBeVisible()
}

/** Expects a count such as 2/9: the collected codes, and those that the task asks for. */
export const expectCount = ({ front }: App, count: string) =>
  expect(front.locator('.total')).toHaveText(count)

/** Returns the codes in the servers' ledger that tasks have collected. */
export async function collectedCodes(app: App) {
  const ledger = (await app.control({ state: 'ledger' })).state as Record<string, LedgerEntry>
  return Object.fromEntries(Object.entries(ledger).filter(([, { TaskID }]) => TaskID))
}

/** Expects the servers to know the whole carton as it was packed. */
export async function expectPacked(app: App) {
  const packages = Object.entries(await collectedCodes(app)).map(([code, { Level, PCode }]) => [
    code,
    Level,
    PCode,
  ])
  expect(packages.sort()).toEqual(
    [
      [carton, 3, ''],
      ...boxes.map((box) => [box, 2, carton]),
      ...bags.map((bag, index) => [bag, 1, boxes[index < 3 ? 0 : 1]]),
    ].sort(),
  )
}
