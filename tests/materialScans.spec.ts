import { stock, stockWhere } from '../server/stock'
import { materialOf } from '../server/stock/items'
import { stockCode } from '../server/stock/labels'
import { labelled } from '../server/stock/materialScans'
import { newWorld } from '../server/world'
import { buttonWith } from './company/steps'
import { type App, expect, test } from './harness'
import { answer, card, choose, otherDevice, scan } from './steps'

const world = newWorld()
const PICKING = '/pages/Storage/CreateCustomStorageScanPickingBill'
const PICK = '/api/Storage/SubmitBatchScanPickingBill'

/** Returns the code of a labelled package of a material. */
function packageOf(name: string) {
  const found = [...labelled(world)].find(([, { StorageID }]) =>
    stock(world).some(
      ({ ID, ItemID }) => ID === StorageID && materialOf(world, ItemID).ItemName === name,
    ),
  )
  return found?.[0] ?? ''
}

/** Returns the first batch of a material in stock. */
function batchOf(name: string) {
  const [batch] = stockWhere(world, { ItemSource: 'StorageItem' }).filter(
    ({ ItemID }) => materialOf(world, ItemID).ItemName === name,
  )
  return batch
}

async function start(app: App, list: string, way: string) {
  await app.open(`/pages/Storage/${list}`)
  await buttonWith(app, '新增').click()
  await choose(app, way)
}

async function choosePlace(app: App, field: string, place: string) {
  await app.front.getByPlaceholder(field).click()
  await app.front.getByRole('radio', { name: place }).click()
}

test('materials from two warehouses make two bills, and none with one from the target', async ({
  app,
  page,
}) => {
  const [walnuts, dates] = [packageOf('核桃仁'), packageOf('去核红枣')]
  await start(app, 'StorageTransfer', '扫码调拨')
  await expect(app.front.getByText('将会自动创建多个调拨单')).toBeVisible()
  await scan(app, walnuts, walnuts.toLowerCase())
  await expect(page.getByText('重复扫码')).toBeVisible()
  await scan(app, dates.toLowerCase())
  await expect(app.front.getByRole('listitem')).toHaveCount(2)
  await buttonWith(app, '提交核验').click()
  await expect(page.getByText('请选择调入库房')).toBeVisible()
  await choosePlace(app, '选择调入库房', '二号原料冷库')
  await start(app, 'StorageTransfer', '扫码调拨')
  await expect(app.front.getByRole('listitem')).toHaveCount(2)
  await expect(app.front.getByPlaceholder('选择调入库房')).toHaveValue('二号原料冷库')
  await app.screenshot('materialTransferScan')
  await buttonWith(app, '提交核验').click()
  await expect(card(app, '核桃仁')).toContainText('1 箱')
  await app.screenshot('materialTransferFound')
  await buttonWith(app, '核对无误').click()
  await expect(page.getByRole('alertdialog')).toContainText('已归属【二号原料冷库】')
  await answer(app, '知道了')
  await page.goBack()

  await choosePlace(app, '选择调入库房', '包装耗材库')
  await buttonWith(app, '提交核验').click()
  await buttonWith(app, '核对无误').click()
  const bills = app.front.getByRole('article').filter({ hasText: '包装耗材库' })
  await expect(bills).toHaveCount(2)
  await expect(bills.filter({ hasText: '核桃仁' })).toContainText('一号原料库')
  await expect(bills.filter({ hasText: '去核红枣' })).toContainText('二号原料冷库')
})

test('a count of one package writes off the rest of its batch only after a confirmation', async ({
  app,
  page,
}) => {
  const walnuts = packageOf('核桃仁')
  await start(app, 'StorageCheck', '扫码盘点')
  await expect(app.front.getByText('请录入或扫码')).toBeVisible()
  await scan(app, walnuts)
  await buttonWith(app, '提交核验').click()
  const found = card(app, '核桃仁')
  await expect(found).toContainText(/盘亏 [\d.]+ 箱/)
  const [, loss] = /盘亏 ([\d.]+) 箱/.exec(await found.innerText()) ?? []
  await app.screenshot('materialCount')
  await buttonWith(app, '核对无误').click()
  await expect(page.getByRole('alertdialog')).toContainText(`核桃仁 盘亏 ${loss} 箱`)
  await app.screenshot('materialCountLoss')
  await answer(app, '继续核对')
  expect(await app.calls('/api/Collect/SubmitStorageItemScanCheck')).toEqual([])
  await buttonWith(app, '核对无误').click()
  await answer(app, '确认盘亏')
  await expect(card(app, '核桃仁').first()).toContainText(`-${loss}`)
})

test('a batch that does not fill its last package is picked for a line, down to exactly 0', async ({
  app,
  page,
}) => {
  const name = '玫瑰酱'
  const batch = batchOf(name)
  const code = stockCode('is', batch)
  const count = app.front.getByRole('spinbutton').or(app.front.getByPlaceholder('填入数量'))
  await start(app, 'StoragePicking', '线边仓领料')
  await expect(app.front.getByText('请扫描原配料批次码')).toBeVisible()
  await scan(app, code.toUpperCase())
  await expect(page.getByText('请扫描物料批次码')).toBeVisible()
  await scan(app, code)
  await expect(app.front.getByText('66.67 盒')).toHaveCount(2)
  await count.fill('66.68')
  await buttonWith(app, '确认').click()
  await expect(page.getByText('输入无效')).toBeVisible()
  await count.fill('6')
  await buttonWith(app, '确认').click()
  const post = await otherDevice(app)
  const taken = { InWarehouse: '烘焙线边仓', InWarehouseID: 408, Items: { [batch.ID]: 3 } }
  await post(PICK, taken)
  await scan(app, code)
  await expect(page.getByText('已列入清单')).toBeVisible()
  await card(app, name).click()
  await expect(app.front.getByText('65.67 盒')).toBeVisible()
  await count.fill('65.67')
  await app.screenshot('linePickingBatch')
  await buttonWith(app, '确认').click()
  await choosePlace(app, '选择线边仓', '烘焙线边仓')
  await app.screenshot('linePicking')
  await buttonWith(app, '提交领料数据').click()
  await expect(card(app, name).first()).toContainText('线边仓领料')
  const [, { Items }] = await app.calls(PICK)
  expect(Items).toEqual({ [batch.ID]: 197 })

  await app.open(`/pages/Collect/CodeCheck?Code=${code}`)
  await expect(app.front.getByText('0瓶', { exact: true })).toBeVisible()
})

test('a batch scanned by mistake gives way to the next one, unless its count was typed', async ({
  app,
}) => {
  const [jam, walnuts, dates] = ['玫瑰酱', '核桃仁', '去核红枣'].map((name) =>
    stockCode('is', batchOf(name)),
  )
  const popup = app.front.getByRole('dialog', { name: '扫码信息核对' })
  await app.open(PICKING)
  await expect(app.front.getByText('请扫描原配料批次码')).toBeVisible()
  await scan(app, jam)
  await expect(popup).toContainText('玫瑰酱')
  await scan(app, walnuts)
  await expect(popup).toContainText('核桃仁')
  await app.front.getByPlaceholder('填入数量').fill('2')
  await scan(app, dates)
  await expect(popup).toContainText('去核红枣')
  await expect(app.front.getByRole('article', { includeHidden: true })).toHaveCount(1)
  await expect(card(app, '核桃仁')).toContainText('2箱')
})

/** Picks two boxes of walnuts for a production line, loses the answer and restarts the app. */
async function loseWalnuts(app: App) {
  const batch = batchOf('核桃仁')
  const count = async (boxes: string) => {
    await app.front.getByPlaceholder('填入数量').fill(boxes)
    await buttonWith(app, '确认').click()
  }
  await app.open(PICKING)
  await expect(app.front.getByText('请扫描原配料批次码')).toBeVisible()
  await scan(app, stockCode('is', batch))
  await count('2')
  await choosePlace(app, '选择线边仓', '烘焙线边仓')
  await app.injectFaults({ path: PICK, loseReply: true })
  await buttonWith(app, '提交领料数据').click()
  await expect.poll(() => app.calls(PICK)).toHaveLength(1)
  await app.open(PICKING)
  return { batch, count }
}

test('a picking whose answer was lost is booked once, from either copy of the page, and additions remain', async ({
  app,
  page,
}) => {
  const { batch, count } = await loseWalnuts(app)
  await buttonWith(app, '提交领料数据').click()
  await answer(app, '去核对')
  await buttonWith(app, '新增').click()
  await choose(app, '线边仓领料')
  await card(app, '核桃仁').click()
  await count('5')
  await buttonWith(app, '提交领料数据').click()
  await answer(app, '已生效，标记为已提交')
  await expect(page.getByText('新增的内容尚未提交')).toBeVisible()
  await expect(card(app, '核桃仁')).toContainText('3箱')
  await app.screenshot('pickingLeft')
  await buttonWith(app, '提交领料数据').click()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Storage/StoragePicking')
  await page.goBack()
  await expect(app.front.getByText('请扫描原配料批次码')).toBeVisible()
  const [lost, added, ...others] = (await app.calls(PICK)).map(({ Items }) => Items[batch.ID])
  expect([added, ...others]).toEqual([lost * 1.5])
})

test("users who change a picking after it was booked are told that the change isn't saved", async ({
  app,
  page,
}) => {
  const { count } = await loseWalnuts(app)
  await card(app, '核桃仁').click()
  await count('1')
  await buttonWith(app, '提交领料数据').click()
  await answer(app, '已生效，标记为已提交')
  await expect(page.getByRole('alertdialog')).toContainText('之后的修改没有保存')
  await app.screenshot('pickingUnsaved')
  await answer(app, '知道了')
  expect(await app.calls(PICK)).toHaveLength(1)
})

test('a picking is sent even if an earlier one was given up without an answer', async ({
  app,
  page,
}) => {
  const { batch, count } = await loseWalnuts(app)
  await buttonWith(app, '提交领料数据').click()
  await answer(app, '取消')
  await page.goBack()
  await answer(app, '放弃并退出')
  await app.open(PICKING)
  await expect(app.front.getByText('请扫描原配料批次码')).toBeVisible()
  await scan(app, stockCode('is', batch))
  await count('2')
  await choosePlace(app, '选择线边仓', '烘焙线边仓')
  await buttonWith(app, '提交领料数据').click()
  await expect.poll(() => app.calls(PICK)).toHaveLength(2)
})
