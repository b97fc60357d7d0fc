import { demoCodes, openingCode } from '../server/company/goods'
import { packageOf } from '../server/company/products'
import { newWorld } from '../server/world'
import { makeCode } from '../src/records/codeLayout'
import { buttonWith } from './company/steps'
import { type App, expect, test } from './harness'
import { killableApp } from './killableBrowser'
import { answer, card, choose, leaveComparison, otherDevice, scan, scanAtOnce } from './steps'

const [box, otherBox] = demoCodes.boxes

/** Opens a list of bills and the scanning screen for a new one. */
async function start(app: App, list: string, way: string) {
  await app.open(`/pages/${list}`)
  await buttonWith(app, '新增').click()
  await choose(app, way)
  await expect(app.front.getByText('请录入或扫码')).toBeVisible()
}

test('one box out of a full carton is written off, and nothing twice', async ({ app, page }) => {
  await start(app, 'Product/ProductStorageBroken', '扫码报损')
  await scan(app, otherBox)
  await expect(app.front.getByRole('listitem')).toHaveCount(1)
  await page.goBack()
  await answer(app, '放弃并退出')
  await start(app, 'Product/ProductStorageBroken', '扫码报损')
  await scan(app, box, demoCodes.foreign)
  await expect(app.front.getByRole('listitem')).toHaveCount(2)
  await scan(app, box)
  await expect(page.getByText('重复扫码')).toBeVisible()
  await page.goBack()
  await answer(app, '暂不退出')
  await buttonWith(app, '提交核验').click()
  await expect(page.getByRole('alertdialog')).toContainText('不属于本企业')
  await answer(app, '删除此码')
  await app.screenshot('breakageScan')
  await buttonWith(app, '提交核验').click()
  await expect(card(app, '核桃桃酥')).toContainText(/1盒.*实时库存/)
  await scan(app, otherBox)
  await app.front.getByPlaceholder('填写本次报损的备注信息').fill('跌落')
  await app.injectFaults({ path: '/img/upload', refuse: { code: -1, text: '磁盘已满' } })
  const picture = { name: '1.png', mimeType: 'image/png', buffer: Buffer.from('') }
  await app.front.locator('input[type=file]').setInputFiles(picture)
  await page.goBack()
  await expect(page.getByText('有图片上传失败，请重新上传或删除')).toBeVisible()
  await app.screenshot('failedPicture')
  await app.front.locator('.van-uploader__preview-delete').click()
  await app.screenshot('breakageFound')

  await app.injectFaults(
    { path: '/api/Collect/SubmitProductStorageScanBroken', loseReply: true },
    { path: '/api/TraceCode/QueryCodeInfo', loseRequest: true },
  )
  await buttonWith(app, '核对无误').click()
  await expect(page.getByText('未收到服务器答复')).toBeVisible()
  await scan(app, otherBox)
  await buttonWith(app, '提交核验').click()
  await expect(page.getByRole('alertdialog')).toContainText('货物已报损')
  await answer(app, '知道了')
  await expect(page.getByText('新增的内容尚未提交')).toBeVisible()
  await buttonWith(app, '提交核验').click()
  await buttonWith(app, '核对无误').click()
  await expect(card(app, '核桃桃酥')).toContainText('0.5箱')
  await page.goBack()
  await expect(card(app, '跌落')).toHaveCount(2)

  await app.open(`/pages/Collect/CodeCheck?Code=${box}`)
  await expect(app.front.getByRole('article')).toContainText('已报损')
})

test('a stock check names missing goods before booking them, and leads to its new bill', async ({
  app,
  page,
}) => {
  await start(app, 'Product/ProductStorageCheck', '扫码盘点')
  await scan(app, openingCode(2, 0, 3))
  await buttonWith(app, '托盘标记').click()
  await scan(app, openingCode(0, 0, 3))
  await buttonWith(app, '提交核验').click()
  await expect(card(app, '2箱')).toHaveCount(1)
  await app.screenshot('checkFound')
  await buttonWith(app, '核对无误').click()
  await expect(page.getByRole('alertdialog')).toContainText(/扫码始于\d+月.*核桃桃酥 盘亏 3箱/s)
  // Meanwhile, a colleague writes off a carton.
  const post = await otherDevice(app)
  const Codes = [openingCode(0, 3, 3)]
  await post('/api/Bill/CreateProductStorageBreakageBillFromCodes', { Codes })
  await answer(app, '确认盘亏')
  await expect(page.getByText('库存刚刚有变动')).toBeVisible()
  await answer(app, '知道了')
  await buttonWith(app, '核对无误').click()
  const refuse = { code: -1, text: '服务繁忙' }
  await app.injectFaults({ path: '/api/Collect/CheckProductStorageCodes', refuse })
  await answer(app, '确认盘亏')
  await expect(page.getByRole('alertdialog')).toContainText('服务繁忙')
  await answer(app, '知道了')
  await buttonWith(app, '核对无误').click()
  await expect(page.getByRole('alertdialog')).toContainText('核桃桃酥 盘亏 2箱')
  await answer(app, '确认盘亏')
  await expect(card(app, '核桃桃酥')).toContainText('盘亏')
  await page.goBack()
  await expect(card(app, '核桃桃酥').first()).toContainText(/3\s*1\s*-2/)

  await buttonWith(app, '新增').click()
  await choose(app, '扫码盘点')
  await expect(app.front.getByText('请录入或扫码')).toBeVisible()
  await scan(app, openingCode(0, 0, 3), openingCode(0, 1, 3))
  await buttonWith(app, '提交核验').click()
  await app.injectFaults({ path: '/api/Collect/SubmitProductStorageScanCheck', loseReply: true })
  await buttonWith(app, '核对无误').click()
  await expect(page.getByRole('alertdialog')).toContainText('库存已与盘点结果一致')
  await answer(app, '知道了')
  await expect(card(app, '核桃桃酥').first()).toContainText(/1\s*2\s*\+1/)
})

test('a stock check with 600 codes survives a restart, and is booked once despite a lost answer', async ({
  baseURL,
}) => {
  const path = '/api/Collect/SubmitProductStorageScanCheck'
  const { ProductPackageID } = packageOf(newWorld(), 1004, 1)
  const codes = Array.from({ length: 600 }, (_, serial) =>
    makeCode({ ProductNum: 1004, Level: 1, serial }),
  )
  const expectAll = ({ front }: App) =>
    // On a busy machine, each code takes a tenth of a second.
    expect(front.getByRole('heading', { name: '扫码列表' })).toHaveText(
      `扫码列表 ${codes.length}`,
      { timeout: 90_000 },
    )
  const startApp = killableApp(baseURL)
  const first = await startApp()
  try {
    const { app } = first
    const post = await otherDevice(app)
    await post('/api/Collect/SubmitProductInCollectTaskInfo', {
      TaskID: 'toast',
      PlanCreateTime: '2026-03-02 08:00:00',
      BatchNo: '20260302',
      ProductNum: 1004,
      ProductPackageID,
      FactoryID: 1,
      PipelineID: 1,
      WarehouseID: 1,
      PipelineOut: codes.length,
      PlanRealOutPut: codes.length,
      PlanOutPut: codes.length,
      CodeType: '单标签码',
      IsCloudTask: 0,
      IsSyncDevice: 1,
      SyncDeviceID: 'other',
      Codes: codes.map((Code) => ({ Code, PCode: '', Stack: '' })),
    })
    await start(app, 'Product/ProductStorageCheck', '扫码盘点')
    await scanAtOnce(app, ...codes)
    await expectAll(app)
    await buttonWith(app, '提交核验').click()
    await app.injectFaults({ path, loseReply: true })
    await buttonWith(app, '核对无误').click()
    await expect(app.page.getByText('未收到服务器答复')).toBeVisible()
  } finally {
    await first.kill()
  }

  const { app, kill } = await startApp()
  try {
    await app.open('/pages/Product/CreateProductStorageScanCheckBill')
    await expect(app.page.getByText('的扫码记录，上次提交未收到答复')).toBeVisible()
    await expectAll(app)
    await app.screenshot('checkRestored')
    await buttonWith(app, '提交核验').click()
    await answer(app, '已生效，标记为已提交')
    await expect(app.page.getByText('盘点完成')).toBeVisible()
    expect(await app.calls(path)).toHaveLength(1)
    await app.open('/pages/Product/CreateProductStorageScanCheckBill')
    await expect(app.front.getByText('请录入或扫码')).toBeVisible()
  } finally {
    await kill()
  }
})

test('a transfer survives a restart, and is booked once despite a lost answer', async ({
  baseURL,
}) => {
  const [from, to] = ['成品常温库', '南湖成品周转库']
  const startApp = killableApp(baseURL)
  const first = await startApp()
  try {
    const { app } = first
    await app.open('/pages/Product/ProductStorageScanTransferTask')
    await buttonWith(app, '创建扫码调拨任务').click()
    await app.front.getByRole('radio', { name: to }).click()
    await expect(app.page.getByText('请开始采集')).toBeVisible()
    await buttonWith(app, '扫描').first().click()
    await scan(app, 'DH-2026/7')
    await scan(app, box, demoCodes.carton)
    await expect(app.front.getByRole('listitem')).toHaveCount(2)
  } finally {
    await first.kill()
  }

  const { app, kill } = await startApp()
  const list = () => app.front.getByRole('article').first()
  try {
    await app.open('/pages/Product/ProductStorageScanTransferTask')
    await expect(list()).toContainText(/南湖成品周转库.*追溯码：2/)
    await app.screenshot('transferTasks')
    await buttonWith(app, '继续采集').click()
    await expect(app.front.getByPlaceholder('录入或扫描单号')).toHaveValue('DH-2026/7')
    await app.screenshot('transferScan')
    await app.injectFaults({ path: '/img/upload', refuse: { code: -1, text: '磁盘已满' } })
    const picture = { name: '1.png', mimeType: 'image/png', buffer: Buffer.from('') }
    await app.front.locator('input[type=file]').setInputFiles(picture)
    await app.page.goBack()
    await answer(app, '仍然离开')
    await buttonWith(app, '继续采集').click()
    await scan(app, otherBox)
    await expect(app.front.getByRole('listitem')).toHaveCount(3)

    const path = '/api/Collect/SubmitProductStorageScanTransfer'
    await app.injectFaults({ path, loseReply: true })
    await buttonWith(app, '提交').click()
    await expect(app.front.getByText(from)).toBeVisible()
    await app.screenshot('transferFound')
    await buttonWith(app, '核对无误').click()
    await expect(app.page.getByRole('alertdialog')).toContainText(`货物已调入${to}`)
    await answer(app, '知道了')
    await expect(app.front.getByText('暂无未提交记录')).toBeVisible()

    await app.open('/pages/Product/ProductStorageTransfer')
    const bill = card(app, '调拨总量').first()
    await expect(bill).toContainText(to)
    await expect(bill).toContainText(/2\s*箱/)
  } finally {
    await kill()
  }
})

test('a new transfer without an answer is in the list, which was empty before', async ({ app }) => {
  await app.open('/pages/Product/ProductStorageScanTransferTask')
  await expect(app.front.getByText('暂无未提交记录')).toBeVisible()
  await buttonWith(app, '创建扫码调拨任务').click()
  const warehouse = app.front.getByRole('radio', { name: '南湖成品周转库' })
  await warehouse.click()
  await expect(warehouse).toBeHidden()
  await scan(app, box)
  await app.injectFaults({
    path: '/api/Collect/SubmitProductStorageScanTransfer',
    loseRequest: true,
  })
  await buttonWith(app, '提交').click()
  await buttonWith(app, '核对无误').click()
  await expect(app.front.getByRole('article')).toContainText('上次提交未收到答复')
})

test('an approved application is fulfilled exactly, and once', async ({ app, page }) => {
  await app.open('/pages/Product/ProductStorageTransfer')
  const waiting = app.front.getByText(/^CPDBSQ/)
  await app.injectFaults({
    path: '/api/Bill/QueryProductStorageTransferApplyBillsIncludeItemsFromBillNo',
    loseRequest: true,
  })
  await waiting.click()
  await expect(app.front.getByText('加载失败')).toBeVisible()
  await scan(app, box)
  await expect(page.getByText('任务尚未载入')).toBeVisible()
  await buttonWith(app, '重新加载').click()
  await expect(app.front.getByText('采集需求')).toBeVisible()
  await scan(app, openingCode(0, 2, 3), box)
  await expect(page.getByText('您需要扫描[3级]码')).toBeVisible()
  await scan(app, 'SI.2026030200001')
  await expect(page.getByText('此码不是产品包装码')).toBeVisible()
  await scan(app, openingCode(2, 1, 3), openingCode(0, 99, 3))
  const codes = app.front.getByRole('listitem')
  await expect(codes).toHaveCount(3)
  await app.screenshot('applicationScan')
  await buttonWith(app, '提交').click()
  await answer(app, '删除此码')
  await expect(codes).toHaveCount(2)
  await buttonWith(app, '提交').click()
  await leaveComparison(app)
  await scan(app, openingCode(0, 3, 3))
  await expect(codes).toHaveCount(3)

  await app.injectFaults({
    path: '/api/Collect/SubmitProductStorageScanTransfer',
    loseRequest: true,
  })
  await buttonWith(app, '提交').click()
  await buttonWith(app, '核对无误').click()
  await waiting.click()
  await expect(codes).toHaveCount(3)
  await scan(app, openingCode(0, 4, 3))
  await expect(page.getByText('请再次提交以确认结果')).toBeVisible()
  await expect(codes).toHaveCount(3)
  await buttonWith(app, '提交').click()
  await buttonWith(app, '核对无误').click()
  await answer(app, '知道了')
  await expect(waiting).toHaveCount(0)
  await expect(card(app, '调拨总量').first()).toContainText('南湖成品周转库')
})
