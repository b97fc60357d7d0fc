import type {
  ProductStorageDateSaleLog,
  SubstandardFoodDisposalLog,
} from '../../src/records/foodReports'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { daysAgo } from '../clock'
import { plans } from '../company/plans'
import { packagesOf, products } from '../company/products'
import { suppliers } from '../company/suppliers'
import type { Handlers } from '../handlers'
import { page } from '../paging'
import { listPlans, stepsOf } from '../produce/plans'
import { soldItems } from '../sales/saleRecords'
import { groupBy, logsOf, stockWhere, total } from '../stock'
import { materialInfo } from '../stock/items'
import { type World, worldState } from '../world'
import { pictureOf } from './pictures'

/** Fixed examples, as no screen records disposals. */
const disposals = worldState('substandardFood', (world) =>
  products(world)
    .slice(0, 3)
    .map(({ Name, ProductNum }, index): SubstandardFoodDisposalLog => {
      const size = packagesOf(world, ProductNum).slice(-1)[0]
      const days = 5 + 9 * index
      return {
        ID: 1 + index,
        ProductName: Name,
        BatchNo: daysAgo(days + 1)
          .slice(0, 10)
          .replaceAll('-', '')
          .concat(String(ProductNum)),
        ProductPackageName: ProductPackageName(size),
        PackageUnit: size.PackageUnit,
        PlanRealOutPut: 6 + index,
        Actioner: '石建军',
        Reson: ['烘烤过度', '封口不严', '净含量不足'][index],
        DisposalPaln: ['转作饲料原料', '拆包报废', '返工重新包装'][index],
        DisposalTime: daysAgo(days, '16:10:00'),
        Remark: '',
        DocUrls: index ? '' : pictureOf('disposal'),
      }
    }),
)

/** Returns what each plan took from each batch, less what was returned. */
const taken = (world: World) =>
  groupBy(
    logsOf(world, stockWhere(world, { ItemSource: 'StorageItem' })),
    ({ log }) => `${log.BillNo} ${log.StorageID}`,
  ).flatMap((same) => {
    const [{ log, line }] = same
    const plan = plans(world).find(({ ProducePlanID }) => ProducePlanID === log.BillNo)
    const CountChange = total(same.map((change) => change.log.CountChange))
    if (!plan || CountChange >= 0) return []
    return {
      ...materialInfo(world, line.ItemID),
      CountChange,
      // The day of picking, which may differ from that of the plan.
      PlanCreateTime: log.LogTime,
      BillTime: line.BillTime,
      PurchaseBatchNo: line.BatchNo,
      Supplier: suppliers(world).find(({ ID }) => ID === line.SupplierID)?.SupplierName ?? '',
      StoreID: line.StoreID,
    }
  })

const soldByDay = (world: World) =>
  groupBy(soldItems(world), ({ BillTime, BatchNo, ProductPackageID }) =>
    [BillTime.slice(0, 10), BatchNo, ProductPackageID].join(),
  ).map((same): ProductStorageDateSaleLog => {
    const [{ Name, Brand, BillTime, ...item }] = same
    return {
      ProductName: Name,
      ProductBrand: Brand === '-' ? '' : Brand,
      ProductPackageName: item.ProductPackageName,
      PackageUnit: item.PackageUnit,
      OutCount: total(same.map(({ OutCount }) => OutCount)),
      OutDate: BillTime.slice(0, 10),
      BatchNo: item.BatchNo,
      Expire: item.Expire,
      ExpireUnit: item.ExpireUnit,
      FactoryReportResult: item.FactoryReportResult,
      StoreID: item.StoreID,
    }
  })

/** Reports derived from other records. Only disposals are stored here. */
export const foodReports: Handlers = {
  '/api/Produce/QueryProducePlanPickingLogs': (query, { world }) =>
    page(taken(world), query, ['ItemName', 'PurchaseBatchNo', 'Supplier'], 'PlanCreateTime'),
  '/api/Produce/QueryProducePlanStepByName': (query, { world }) => {
    const steps = listPlans(world).flatMap((plan) =>
      stepsOf(world, plan)
        .filter(({ StepName, Status }) => StepName === query.StepName && Status === 1)
        .map(({ StepID, StepName, ActionTime }) => ({
          StepID,
          StepName,
          ActionTime,
          ProductName: plan.ProductName,
          ProductPackageName: plan.ProductPackageName,
          PlanRealOutPut: plan.PlanRealOutPut,
          PackageUnit: plan.PackageUnit,
          BatchNo: plan.BatchNo,
          StoreID: plan.StoreID,
          JsonContent: plan.done[StepName]?.Json ?? '',
        })),
    )
    return page(steps, query, ['ProductName', 'BatchNo'], 'ActionTime')
  },
  '/api/Product/QueryProductStorageDateSaleLogs': (query, { world }) =>
    page(soldByDay(world), query, ['ProductName', 'BatchNo'], 'OutDate'),
  '/api/Ledger/QuerySubstandardFoodDisposalLogs': (query, { world }) =>
    page(disposals(world), query, ['ProductName', 'BatchNo', 'Actioner', 'Reson'], 'DisposalTime'),
}
