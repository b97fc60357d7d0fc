/*
 * Takes back packages that customers hold and, for a transfer, sells them on to another customer
 * at once. A check notes the bill that sold each package and answers with the path of the return,
 * dealer by dealer, and a number for the check. A submission has to carry that number, which leads
 * back to the noted packages; the goods listed in the submitted result aren't read. The noted
 * bills are compared with the ledger before anything is booked, so packages that have moved since
 * are refused.
 */
import type { Customer } from '../../src/records/customer'
import type { MixedGoods, ReturnFlow, ReturnStep } from '../../src/records/mixedScan'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { customerOf, dealersAbove } from '../company/customers'
import { company } from '../company/organisations'
import { productWarehouses, warehouses } from '../company/places'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { soldCode } from '../returns/returnCollect'
import { refuseUnreturnable, takeBackScanned } from '../returns/scannedReturns'
import { saleBill } from '../sales/saleBills'
import { sellCodes } from '../sales/saleOut'
import { isOwn, newNumber } from '../storedRecords'
import { type World, worldState } from '../world'
import { badCode, goodsOf, refuseNested } from './checkedCodes'
import { ledger, whyLocked } from './ledger'

/** Results of checks, by `CheckID`. They map each package to the bill that sold it. */
const checks = worldState<Record<number, Map<string, string>>>('mixedScanChecks', () => ({}))

/** Finds the check that a result came from, even if there were later ones. */
const checkedBy = (world: World, result: object) =>
  checks(world)[(result as { CheckID?: number }).CheckID ?? 0]

export const mixedScans: Handlers = {
  '/api/Collect/CheckReturnInScanMixCodes': ({ Codes }, { world }) => {
    // A code that was scanned twice is kept once, so it is neither counted nor booked twice.
    const codes = new Set(Codes.map(({ Code }) => Code))
    const sold = new Map([...codes].map((code) => [code, soldCode(world, code).BillNo]))
    refuseNested(world, codes)
    refuseUnreturnable(world, '', [...codes])
    const CheckID = newNumber({ world })
    // Stored only after the refusals above and under a new number, so neither a refused check nor
    // a later one replaces an earlier entry.
    checks(world)[CheckID] = sold
    return { ...flowOf(world, codes), CheckID }
  },
  '/api/Collect/SubmitScanMixCodesReturnIn': ({ WarehouseID, ...result }, context) => {
    takeBack(context, result, WarehouseID)
    return null
  },
  '/api/Collect/SubmitScanMixCodes2Transfer': ({ CustomerID, ...result }, context) => {
    const customer = customerOf(context.world, CustomerID)
    // Comes before `takeBack`, so that a refusal here doesn't leave a return booked without its
    // sale.
    refuseTransfer(context, result, customer)
    const transit = productWarehouses(context.world).find(({ StoreID }) => isOwn(StoreID, context))
    if (!transit) throw new Refusal(-1, '本组织还没有成品库，请先添加')
    // The arguments are evaluated first: the packages are back in this organisation's warehouse
    // before they are sold again.
    sellCodes(context, { SalerID: customer.ID }, takeBack(context, result, transit.ID))
    return null
  },
}

/** Returns how goods go back from each holder to the company, dealer by dealer. */
function flowOf(world: World, codes: Set<string>): ReturnFlow {
  // Codes by step, then by title. Packages that pass from the same dealer to the same receiver
  // gather under one title and are counted together.
  const steps: Record<string, Record<string, string[]>> = {}
  for (const code of codes) {
    const { SalerID } = saleBill(world, ledger(world)[code].BillNo)
    const holder = customerOf(world, SalerID)
    const dealerChain = [holder, ...dealersAbove(world, holder)]
    for (const [index, { SalerName, DealerLevel }] of dealerChain.entries()) {
      // A holder at level 3 with dealers of levels 2 and 1 above it yields L3To2, L2To1 and L1To0.
      // The last dealer in the chain has no successor, so its title names the company as the
      // receiver.
      const step = `L${DealerLevel}To${DealerLevel - 1}`
      const title = `${SalerName} 退货至 ${dealerChain[index + 1]?.SalerName ?? company(world).StoreName}`
      steps[step] ??= {}
      steps[step][title] ??= []
      steps[step][title].push(code)
    }
  }
  const linesOf = (step: Record<string, string[]>): ReturnStep =>
    Object.fromEntries(Object.entries(step).map(([title, held]) => [title, lines(world, held)]))
  return {
    PackageGroups: lines(world, codes),
    ...Object.fromEntries(Object.entries(steps).map(([step, moved]) => [step, linesOf(moved)])),
  }
}

const lines = (world: World, codes: Iterable<string>) =>
  goodsOf(world, codes).map(
    ({ product, size, count }): MixedGoods => ({
      ProductBrand: product.Brand,
      ProductName: product.Name,
      ProductPackageName: ProductPackageName(size),
      Count: count,
      PackageUnit: size.PackageUnit,
    }),
  )

/** Throws if the customer already has one of the packages, or if one is locked. */
function refuseTransfer({ world }: MemberContext, result: object, { ID, SalerName }: Customer) {
  // If the check is unknown, this loop does nothing, and `takeBack` refuses the submission
  // instead.
  for (const [code, sold] of checkedBy(world, result) ?? []) {
    if (saleBill(world, sold).SalerID === ID) throw badCode(code, `已在${SalerName}处`)
    const lock = whyLocked(world, ledger(world)[code])
    if (lock) throw badCode(code, lock)
  }
}

/** Books the return of checked packages. Throws if one of them has moved since. */
function takeBack(context: MemberContext, result: object, WarehouseID: number): string[] {
  const { world, device } = context
  const checked = checkedBy(world, result)
  if (!checked) throw new Refusal(-1, '请先核验扫码')
  if (!warehouses(world).some(({ ID }) => ID === WarehouseID))
    throw new Refusal(-1, '请选择退货入库库房')
  // A return writes its own bill number to the ledger. A number that differs from the noted one
  // therefore shows that the package has moved, which also stops a second submission of the same
  // result.
  const moved = [...checked].find(([code, BillNo]) => ledger(world)[code].BillNo !== BillNo)
  if (moved) throw new Refusal(-1, `数码 ${moved[0]} 已退货，不能重复提交`)
  const codes = [...checked.keys()]
  takeBackScanned(context, { WarehouseID, device }, codes)
  return codes
}
