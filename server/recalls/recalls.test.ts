import { expect, test } from 'vitest'
import { demoCodes } from '../company/goods'
import { ledger } from '../scans/ledger'
import { anyTime, testServers } from '../testing/testServers'

const CREATE = '/api/Bill/CreateProductCallBackPlan'
const CHECK = '/api/Collect/CheckProductSaleOutCollectTaskInfo'

function office() {
  const { world, on } = testServers()
  const post = on('office')
  const offered = (Keyword: string) =>
    post('/api/Product/QueryCanCallBackProducts', { ...anyTime, Keyword }).ArrayData
  const recalls = () => post('/api/Bill/QueryProductCallBackPlans', {}).ArrayData
  return { world, post, offered, recalls }
}

test('several batches are recalled together or not at all, and each only once', () => {
  const { post, offered, recalls } = office()
  const [biscuits, , bread] = [...offered('核桃桃酥'), ...offered('全麦吐司')]
  const before = recalls().length
  const publish = (...CallBackItems: (typeof biscuits)[]) =>
    post(CREATE, { CallBackItems, Resaon: '受潮' })
  publish(biscuits, biscuits)
  expect(() => publish(bread, biscuits)).toThrow('不能重复发布')
  expect(recalls()).toHaveLength(before + 1)
  expect(offered('核桃桃酥')).not.toContainEqual(biscuits)
})

test('a recall locks the remaining stock, even for a shipment that was checked before', () => {
  const { world, post, offered } = office()
  const check = () => {
    const Codes = [{ Code: demoCodes.bag }]
    const Products = [{ ProductID: 'P1001', CollectCount: 1, Codes }]
    const task = { TaskID: 't', Type: 1, SalerID: 8010, Saler: '', CreateTime: '', Products }
    return post(CHECK, { ...task, IsFromCode: 1, IsCloudTask: 1 })
  }
  const shipment = check()
  post(CREATE, { CallBackItems: offered(ledger(world)[demoCodes.bag].BatchNo), Resaon: '受潮' })
  const sent = { ...shipment, IsFromCode: 1, IsSyncDevice: 1, SyncDeviceID: 'office' } as const
  expect(() => post('/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver', sent)).toThrow(
    '已召回',
  )
  expect(check().DelaySaleCodes).toMatchObject([{ Code: demoCodes.bag }])
})

test('recalled goods are not counted as returned a second time', () => {
  const { post, recalls } = office()
  const [{ BillNo: CallBackBillNO, SaleCount }] = recalls()
  const sales = () =>
    post('/api/Bill/QueryProductCallBackPlanItems', { BillNo: CallBackBillNO }).ArrayData
  const [sale] = sales().filter(({ OutCount, ReturnCount }) => OutCount > ReturnCount)
  const ReallyCallBackCount = sale.OutCount - sale.ReturnCount
  post('/api/Bill/RecordProductCallBackDisposalInfo', {
    ...{ CallBackBillNO, ID: sale.ID, ReallyCallBackCount },
    ...{ ProductDisposaler: '韩大海', ProductDisposalerID: 1, ProductDisposalDesc: '销毁' },
  })
  const { ReturnCount } = sale
  expect(sales()).toContainEqual(
    expect.objectContaining({ ID: sale.ID, ReturnCount, ReallyCallBackCount }),
  )
  expect(recalls()[0]).toMatchObject({ SaleCount, CallBackCount: ReallyCallBackCount })

  const { Items } = post('/api/bill/SaleBillAndOutItems', { BillNo: sale.BillNo })
  const again = Items.filter((item) => item.ProductPackageID === sale.ProductPackageID)
  expect(() =>
    post('/api/bill/CreateSaleRevokeBill', {
      ...{ SaleBillNo: sale.BillNo, RepaymentAmount: 0, DebtOffsetAmount: 0 },
      ...{ RevokeDiscountAmount: 0, RevokeInComeAmount: 0, StoreAccount: '', AccountID: 31 },
      StoreRemark: '',
      Items: again.map((item) => ({ ...item, RevokeCount: 1, RevokeRemark: '' })),
    }),
  ).toThrow('剩余可退 0')
})

test('recalled goods are not scanned back in a second time', () => {
  const { world, post, offered, recalls } = office()
  const sold = Object.entries(ledger(world)).find(([, { BillNo, PCode }]) => BillNo && !PCode)
  const [Code, { BatchNo, BillNo }] = sold ?? expect.fail('Nothing was sold')
  post(CREATE, { CallBackItems: offered(BatchNo), Resaon: '受潮' })
  const [{ BillNo: CallBackBillNO }] = recalls()
  const { ArrayData } = post('/api/Bill/QueryProductCallBackPlanItems', { BillNo: CallBackBillNO })
  const [sale] = ArrayData.filter((item) => item.BillNo === BillNo)
  post('/api/Bill/RecordProductCallBackDisposalInfo', {
    ...{ CallBackBillNO, ID: sale.ID, ReallyCallBackCount: sale.OutCount },
    ...{ ProductDisposaler: '韩大海', ProductDisposalerID: 1, ProductDisposalDesc: '销毁' },
  })
  const scan = () => post('/api/Collect/CheckReturnInScanMixCodes', { Codes: [{ Code }] })
  expect(scan).toThrow('已登记召回处置')
})
