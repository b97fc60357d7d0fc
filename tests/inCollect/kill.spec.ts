import { expect, test } from '../harness'
import { killableApp } from '../killableBrowser'
import { answer, button, openEntry, scanAtOnce } from '../steps'
import { bags, boxes, expectCount, startCollecting } from './steps'

test('every code that was shown as collected outlives the app, and so does its package', async ({
  baseURL,
}) => {
  const startApp = killableApp(baseURL)
  const first = await startApp()
  try {
    await startCollecting(first.app)
    await scanAtOnce(first.app, ...bags.slice(0, 3), boxes[0], bags[3])
    await expectCount(first.app, '5/9')
  } finally {
    await first.kill()
  }

  const { app, kill } = await startApp()
  try {
    await app.login()
    await openEntry(app, '生产采集')
    await expect(app.front.getByRole('article')).toContainText('5/9码')
    await button(app, '继续采集').click()
    await expectCount(app, '5/9')
    const bag = app.front.getByRole('listitem').filter({ hasText: bags[0] })
    await bag.getByRole('button').click()
    await answer(app, '确定删除')
    await expect(app.page.getByRole('alertdialog')).toContainText(`已归属2级码${boxes[0]}下`)
  } finally {
    await kill()
  }
})
