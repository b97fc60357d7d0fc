import type { Page } from '@playwright/test'
import { expect, test } from '../harness'

const customers = '/api/Customer/QureyCustomers'
const busyServer = { code: -1, text: '服务器繁忙' }

async function chooseLevel(page: Page, name: string) {
  await page.getByRole('switch', { name: '日期筛选' }).click()
  await page.getByPlaceholder('客户层级').click()
  await page.getByRole('checkbox', { name }).click()
  await page.getByRole('button', { name: '关闭' }).click()
}

test('a failed query is offered again, and no page is skipped', async ({ app, page }) => {
  const cards = app.front.locator('.card')
  await app.injectFaults({ path: customers, refuse: busyServer })
  await page.goto('/tests/gallery/#PagedList')
  await app.front.getByRole('button', { name: '重新查询' }).click()
  await expect(cards).toHaveCount(10)

  // Rows of an earlier search are marked as such until the new ones arrive, even without a second tap.
  await chooseLevel(page, '2级')
  await app.injectFaults(
    { path: customers, refuse: busyServer },
    { path: customers, refuse: busyServer },
  )
  await page.getByRole('button', { name: '搜索' }).click()
  await expect(app.front.getByText('内容可能不是最新')).toBeVisible()
  await expect(cards.first()).toContainText('2级')
  await app.injectFaults({ path: customers, refuse: busyServer })
  const more = app.front.getByRole('button', { name: '加载更多' })
  await more.click()
  await expect(page.getByText(busyServer.text)).toBeVisible()
  await more.click()
  await expect(cards).toHaveCount(20)
  await more.click()
  await expect(cards).toHaveCount(30)
  await expect(more).toBeHidden()
  await expect(app.front.getByText('共30条')).toBeVisible()
  expect((await app.calls(customers)).map(({ PageNum }) => PageNum)).toEqual([
    1, 1, 1, 1, 1, 2, 2, 3,
  ])
})

test('a slow answer to an old search does not replace the newer one', async ({ app, page }) => {
  await page.goto('/tests/gallery/#PagedList')
  const cards = app.front.locator('.card')
  await expect(cards).toHaveCount(10)
  await app.injectFaults({ path: customers, delay: 800 })
  const keyword = page.getByPlaceholder('关键字查询')
  const oldAnswer = page.waitForResponse(
    (response) => response.request().postDataJSON()?.Keyword === '江夏区',
  )
  await keyword.fill('江夏区')
  await keyword.press('Enter')
  await keyword.fill('雁塔区')
  await page.getByRole('button', { name: '搜索' }).click()
  await expect(cards.first()).toContainText('雁塔区')
  await (await oldAnswer).finished()
  await expect(cards.filter({ hasText: '江夏区' })).toHaveCount(0)

  // Clearing the keyword shows the whole list again.
  await keyword.click()
  await app.front.locator('.van-field__clear').click()
  await expect(cards.filter({ hasNotText: '雁塔区' }).first()).toBeVisible()
})

test('a tap on a row that a search has just moved away hits no other', async ({ app, page }) => {
  await page.goto('/tests/gallery/#PagedList')
  const cards = app.front.locator('.card')
  await expect(cards).toHaveCount(10)
  const hit = cards.first().evaluate((card) => {
    const { left, top } = card.getBoundingClientRect()
    return new Promise((resolve) => {
      const look = () => resolve(!!document.elementFromPoint(left + 9, top + 9)?.closest('.card'))
      new MutationObserver(look).observe(card.parentElement as Element, { childList: true })
    })
  })
  await page.getByPlaceholder('关键字查询').fill('雁塔区')
  await page.getByRole('button', { name: '搜索' }).click()
  expect(await hit).toBe(false)
  await cards.first().click({ trial: true })
})

test('hidden filters stay in force and in sight, and a search shows its first rows', async ({
  app,
  page,
}) => {
  await page.goto('/tests/gallery/#PagedList')
  const cards = app.front.locator('.card')
  await chooseLevel(page, '1级')
  for (const count of [20, 30]) {
    await app.front.getByRole('button', { name: '加载更多' }).click()
    await expect(cards).toHaveCount(count)
  }
  await cards.last().scrollIntoViewIfNeeded()
  await page.getByRole('button', { name: '搜索' }).click()
  await expect(cards).toHaveCount(10)
  await expect(cards.first()).toBeInViewport()

  const filters = page.getByRole('switch', { name: '日期筛选' })
  await filters.click()
  await filters.click()
  await expect(page.getByPlaceholder('客户层级')).toHaveValue('1级')
  await expect
    .poll(async () => (await app.calls(customers)).map(({ DealerLevel }) => DealerLevel))
    .toEqual(['', '', '', '1', '1'])
})

test('a range of dates is asked for with its last day, and never ends before it starts', async ({
  app,
  page,
}) => {
  await page.clock.install({ time: '2025-02-27T07:30:00+08:00' })
  await page.goto('/tests/gallery/#PagedList')
  await page.getByRole('switch', { name: '日期筛选' }).click()
  const range = page.getByPlaceholder('检索时间范围')
  const day = (name: string) => page.locator('.van-picker-column').last().getByText(name)
  const confirm = page.getByRole('button', { name: '确认' })
  await range.click()
  await confirm.click()
  await expect(page.getByText('选择结束时间')).toBeVisible()
  await expect(day('26')).toHaveCount(0)
  await day('28').click()
  await confirm.click()
  await expect(range).toHaveValue('2025-02-27至2025-02-28')
  await page.getByRole('button', { name: '清除时间范围' }).click()
  await expect(range).toHaveValue('')

  await expect
    .poll(async () => (await app.calls(customers)).map((call) => [call.BillSTime, call.BillETime]))
    .toEqual([
      [undefined, undefined],
      ['2025-02-27', '2025-03-01'],
      [undefined, undefined],
    ])
})

test('the organisation chosen in the filter narrows the list until it is tapped again', async ({
  app,
  page,
}) => {
  await app.control({ settings: { EnableStoreOrg: '1' } })
  await page.goto('/tests/gallery/#PagedList')
  const organisation = page.getByPlaceholder('选择组织')
  for (const shown of [/南湖配货中心/, '']) {
    await organisation.click()
    await page.getByRole('radio', { name: '南湖配货中心' }).click()
    await expect(organisation).toHaveValue(shown)
  }
  await expect
    .poll(async () => (await app.calls(customers)).map(({ StoreID }) => StoreID))
    .toEqual([undefined, 2002, null])
})

test('a popup list shows paged and plain replies and keeps its keyword', async ({ app, page }) => {
  await page.goto('/tests/gallery/#PopupList')
  const cards = app.front.locator('.card:visible')
  await page.getByText('整份列表').click()
  await expect(cards).toHaveCount(4)
  await expect(page.getByRole('button', { name: '加载更多' })).toBeHidden()
  await page.getByRole('button', { name: '关闭' }).click()
  await expect(cards).toHaveCount(0)

  await page.getByText('分页列表').click()
  await expect(cards).toHaveCount(10)
  await page.getByPlaceholder('关键字查询').fill('晓燕')
  await page.getByRole('button', { name: '搜索' }).click()
  await expect(cards).toHaveCount(3)
  await cards.first().click()
  await expect(cards).toHaveCount(0)
  await page.getByText('分页列表').click()
  await expect(cards).toHaveCount(3)
})

test('a list is filtered by date without a mouse', async ({ page }) => {
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key)
  }
  await page.goto('/tests/gallery/#PagedList')
  await page.getByRole('switch', { name: '日期筛选' }).click()
  await press('Tab', 'Tab', 'Enter')
  await expect(page.getByRole('dialog')).toBeFocused()
  await press('Tab', 'Tab', 'Tab', 'ArrowUp', 'ArrowUp', 'ArrowDown', 'Shift+Tab', 'Enter')
  await expect(page.getByText('选择结束时间')).toBeVisible()
  await press('Tab', 'Tab', 'Enter')
  const lastYear = new Date().getFullYear() - 1
  await expect(page.getByPlaceholder('检索时间范围')).toHaveValue(
    new RegExp(`^${lastYear}-\\d\\d-\\d\\d至${lastYear}`),
  )
})
