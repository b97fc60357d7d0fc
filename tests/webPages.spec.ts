import { expect, test } from './harness'

const lessons = `<!doctype html><meta charset="utf-8"><p></p>
<script>
  let reach
  try { reach = parent.localStorage.AuthToken } catch { reach = '无法读取应用' }
  document.querySelector('p').textContent = reach
  const film = { Action: 'play', Url: 'https://lessons.example/1.mp4', Title: '第一课' }
  const show = (message) => parent.postMessage(message, '*')
  function play() {
    for (const wrong of [null, 'play', { ...film, Action: 'open' }, { ...film, Url: 'javascript:1' }])
      show(wrong)
    setTimeout(show, 300, [film])
  }
</script>
<button onclick="play()">播放</button>`

test("others' web pages stay apart from the app, and may have it play a film", async ({
  app,
  page,
}) => {
  await page
    .context()
    .route('https://lessons.example/', (route) =>
      route.fulfill({ contentType: 'text/html', body: lessons }),
    )
  await page.route('**/api/store/StaffMenuActions', async (route) => {
    const reply = await route.fetch()
    const text = await reply.text()
    await route.fulfill({
      body: text.replace(/http[^"]*stand-in\/videos/, 'https://lessons.example/'),
    })
  })
  await app.login()
  await page.getByRole('button', { name: '应用' }).click()
  await app.front.getByRole('button', { name: '使用手册' }).click()
  await app.front.getByRole('button', { name: '平台视频教程' }).click()
  const shown = app.front.frameLocator('iframe')
  await expect(shown.getByText('无法读取应用')).toBeVisible()

  await page.evaluate(() => postMessage({ Action: 'play', Url: 'https://other.example/' }))
  await shown.getByRole('button', { name: '播放' }).click()
  await expect(app.front.locator('video')).toHaveAttribute('src', 'https://lessons.example/1.mp4')
  await expect(app.front.getByRole('heading')).toHaveText('第一课')

  // Each press of Back closes just one page. On the tabs, it leaves the app.
  await page.goBack()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/WebView')
  await page.goBack()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Application')

  // Web views whose bridge takes calls of every frame open external pages in a window of their own.
  await page.evaluate(() => Object.assign(window, { androidBridge: { postMessage() {} } }))
  const [ownWindow] = await Promise.all([
    page.waitForEvent('popup'),
    app.front.getByRole('button', { name: '平台视频教程' }).click(),
  ])
  await expect(ownWindow).toHaveURL('https://lessons.example/')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Application')
  await expect(page.locator('iframe')).toHaveCount(0)

  await page.goBack()
  await expect(page).toHaveURL('about:blank')
})
