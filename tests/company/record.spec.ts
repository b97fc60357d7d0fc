import { type App, expect, test } from '../harness'
import { answer, card, choose } from '../steps'
import { buttonWith } from './steps'

const field = ({ front }: App, name: string) => front.getByLabel(name, { exact: true })
const picture = (bytes: number) => ({
  name: 'licence.jpg',
  mimeType: 'image/jpeg',
  buffer: Buffer.alloc(bytes, 1),
})

test('a picture of the licence fills in everything except the contact', async ({ app, page }) => {
  const read = async (bytes: number) => {
    const chooser = page.waitForEvent('filechooser')
    await buttonWith(app, '上传识别').click()
    await answer(app, '确')
    await (await chooser).setFiles(picture(bytes))
  }
  await app.open('/pages/Company/EditCompanyInfo?FormName=Basic')
  await read(10)
  await expect(page.getByText('识别失败,请重新上传')).toBeVisible()
  await expect(field(app, '企业名称')).toHaveValue('禾溪谷食品有限公司')
  await read(5000)
  await expect(field(app, '企业名称')).toHaveValue('北泉杂粮加工有限公司')

  await buttonWith(app, '保存编辑').click()
  await expect(app.front.getByText('必填项不可为空')).toHaveCount(1)
  await field(app, '联系方式').fill('13900000001')
  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation({ latitude: 30.5, longitude: 114.3 })
  await buttonWith(app, '定位').click()
  await expect(field(app, '企业地址')).toHaveValue('清河县工业园区迎宾路18号')
  await buttonWith(app, '保存编辑').click()
  await expect(page.getByText('企业信息已保存')).toBeVisible()
  expect(await app.calls('/api/Store/ModifyStoreInfo')).toMatchObject([
    { StoreManager: '龚长河', StoreContact: '13900000001', StoreNum: 'HXG001' },
  ])
})

test('the information for consumers is saved, and the address of the mall needs no "http"', async ({
  app,
  page,
}) => {
  await app.open('/pages/Company/CompanyInfo')
  await buttonWith(app, '更多操作').click()
  await choose(app, '企业附加信息')
  await app.front.locator('[accept="video/*"]').evaluate((input: HTMLInputElement) => {
    const picked = new DataTransfer()
    picked.items.add(new File([new Uint8Array(21 * 1024 * 1024)], '车间.mp4'))
    input.files = picked.files
    input.dispatchEvent(new Event('change'))
  })
  await expect(page.getByText('“车间.mp4”超过20M')).toBeVisible()
  await app.front.locator('[accept="image/*"]').first().setInputFiles(picture(20))
  await field(app, '商城URL').fill(`${new URL(page.url()).host}/stand-in/manual`)
  await buttonWith(app, '保存编辑').click()
  const mall = page.waitForEvent('popup')
  await buttonWith(app, '企业商城').click()
  await expect(await mall).toHaveURL(/^http:.*manual$/)
  await expect(app.front.locator('.pictures .van-image')).toHaveCount(1)
})

test('a check of equipment is registered with its picture', async ({ app, page }) => {
  await app.open('/pages/Company/Equipment')
  await card(app, '封口机').click()
  await choose(app, '维保检修')
  await buttonWith(app, '保存').click()
  await expect(page.getByText('设备维检人员不可为空')).toBeVisible()
  await field(app, '维检人员').fill('清河食品机械厂 周师傅')
  await app.front.getByRole('radio', { name: '异常' }).click()
  await app.front.locator('input[type=file]').setInputFiles(picture(20))
  await buttonWith(app, '保存').click()
  await expect(page.getByText('设备维保检修记录登记成功')).toBeVisible()
  const checks = await app.calls('/api/Ledger/CreateCheckEquipmentLog')
  await expect(card(app, '封口机')).toContainText(`巡检时间：${checks[0].CheckTime.slice(0, 10)}`)
  expect(checks).toMatchObject([
    {
      EquipmentID: 802,
      EquipmentType: '灌装设备',
      CheckResult: '异常',
      CheckTime: expect.stringMatching(/^[\d-]{10} [\d:]{8}$/),
      DocUrls: expect.stringMatching(/\.jpg$/),
    },
  ])
})
