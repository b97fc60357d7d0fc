import type { Customer, SentCustomer } from '../../src/records/customer'
import type { PageQuery } from '../../src/records/operations'
import { now } from '../clock'
import { customers, dealersAbove, deposits, MAX_LEVEL } from '../company/customers'
import { settings } from '../company/settings'
import { staff } from '../company/staff'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { debtOf, owed, settlements } from '../money/settlements'
import { page } from '../paging'
import { priceOf, soldBills } from '../sales/saleBills'
import { total } from '../stock'
import { isVisibleTo, newNumber, recordHandlers } from '../storedRecords'
import { type World, worldState } from '../world'

const searched: (keyof Customer)[] = ['SalerName', 'Contacter', 'Tel', 'Address']

/** Returns how much a customer has bought and owes, according to the bills that the reader may see. */
function tradeWith(context: MemberContext, CustomerID: number) {
  const { world } = context
  const sold = soldBills(world).filter(({ SalerID }) => SalerID === CustomerID)
  const settled = settlements(world).filter(
    ({ kind, PartnerID }) => kind === 'sale' && PartnerID === CustomerID,
  )
  return {
    TotalSaleAmount: total(sold.filter(isVisibleTo(context)).map(({ lines }) => priceOf(lines))),
    DebtAmount: debtOf(settled.filter(isVisibleTo(context))),
  }
}

/** Returns a page of customers with their total purchases and debts. */
function list(rows: Customer[], query: Partial<PageQuery>, context: MemberContext) {
  const found = page(rows, query, searched)
  const ArrayData = found.ArrayData.map((row) => ({ ...row, ...tradeWith(context, row.ID) }))
  return { ...found, ArrayData }
}

const customer = recordHandlers(customers, 'ID', {
  ID: newNumber,
  Status: () => 0 as const,
  AuditResult: () => '',
  AccountStatus: () => 0,
  CreateTime: now,
  DebtAmount: () => 0,
  TotalSaleAmount: () => 0,
  // Fixed once the dealer is created, as dealers can't be moved.
  DealerLevel: () => 1,
  PID: () => null,
  PSaler: () => '',
})

/** Returns the customers that weren't deleted, newest first. */
const listed = (world: World) => customer.list(world).filter(({ Status }) => Status !== -2)

/** Customer ids by login name for the partners' app. That app keeps the passwords. */
const logins = worldState<Record<string, number>>('dealerLogins', () => ({}))

function find(ID: number, { world }: MemberContext): Customer {
  const found = customer.read({ ID }, { world })
  if (found.Status === -2) throw new Refusal(-1, '客户已删除')
  return found
}

function assertNamed({ SalerName, Contacter, Tel }: SentCustomer) {
  if (!SalerName || !Contacter || !Tel) throw new Refusal(-1, '客户名称、联系人和联系方式不能为空')
}

function create(sent: SentCustomer, context: MemberContext) {
  assertNamed(sent)
  const { world, member } = context
  const DealerLevel = Number(sent.DealerLevel) || 1
  const above = sent.PID ? find(Number(sent.PID), context) : undefined
  if (DealerLevel > MAX_LEVEL) throw new Refusal(-1, `经销商最多${MAX_LEVEL}级`)
  if ((above?.DealerLevel ?? 0) !== DealerLevel - 1)
    throw new Refusal(-1, '上级经销商与经销商级别不符')
  const made = customer.create({ ...(sent as Partial<Customer>) }, context)
  Object.assign(made, { DealerLevel, PID: above?.ID ?? null, PSaler: above?.SalerName ?? '' })
  if (!made.CreaterID) Object.assign(made, { Creater: member.StaffName, CreaterID: member.StaffID })
  if (!staff(world).some(({ StaffID }) => StaffID === Number(made.CreaterID)))
    throw new Refusal(-1, '客户经理不存在')
}

/** Changes a customer. If refused before, the customer awaits a new audit. */
function modify(sent: SentCustomer, context: MemberContext) {
  assertNamed(sent)
  const changed = find(Number(sent.ID), context)
  customer.modify({ ...(sent as Customer), ID: changed.ID }, context)
  if (changed.Status === -1) changed.Status = 0
}

/** Only marks the customer as deleted, as bills still refer to it. */
function remove({ ID }: { ID: number }, context: MemberContext) {
  const { world } = context
  const gone = find(ID, context)
  if (listed(world).some(({ PID }) => PID === gone.ID))
    throw new Refusal(-1, '该客户有下级经销商，不能删除')
  if (owed(world, 'sale', gone.ID) > 0) throw new Refusal(-1, '该客户有欠款未结清，不能删除')
  gone.Status = -2
  closeLogin(gone, world)
}

function closeLogin(dealer: Customer, world: World) {
  for (const [name, ID] of Object.entries(logins(world)))
    if (ID === dealer.ID) delete logins(world)[name]
  dealer.AccountStatus = 0
}

function changeManager(
  { CustomerID, CreaterID }: { CustomerID: number; CreaterID: number },
  context: MemberContext,
) {
  const manager = staff(context.world).find(({ StaffID }) => StaffID === Number(CreaterID))
  if (!manager) throw new Refusal(-1, '员工不存在')
  Object.assign(find(CustomerID, context), {
    Creater: manager.StaffName,
    CreaterID: manager.StaffID,
  })
}

export const customerRecords: Handlers = {
  '/api/Customer/QureyCustomers': (query, context) => {
    const { DealerLevel, PID } = query
    const found = listed(context.world).filter(
      (row) =>
        (!Number(DealerLevel) || row.DealerLevel === Number(DealerLevel)) &&
        (!PID || row.PID === Number(PID)),
    )
    return list(found, query, context)
  },
  '/api/Product/QuerySalers': (query, context) =>
    list(
      listed(context.world).filter(({ DealerLevel }) => DealerLevel === 1),
      query,
      context,
    ),
  '/api/Product/QueryCustomerDealers': (query, context) =>
    list(
      listed(context.world).filter((dealer) =>
        dealersAbove(context.world, dealer).some(({ ID }) => ID === Number(query.CustomerID)),
      ),
      query,
      context,
    ),
  '/api/Customer/QueryCustomerAmounts': ({ CustomerID }, { world }) => ({
    AccountBalance: deposits(world)[Number(CustomerID)] ?? 0,
  }),
  '/api/Customer/DealerMaxLevel': () => MAX_LEVEL,
  '/api/Customer/QureyCustomerUpInfo': ({ CustomerID }, context) =>
    dealersAbove(context.world, find(Number(CustomerID), context)),
  '/api/Product/QueryCustomerCooperationStatus': () => ['合作', '意向', '试销'],

  '/api/Customer/CreateCustomer': create,
  '/api/Customer/ModifyCustomer': modify,
  '/api/Customer/DelCustomer': remove,
  '/api/Customer/ModifyCustomerCreater': changeManager,
  '/api/product/CreateSaler': create,
  '/api/product/ModifySaler': modify,
  '/api/Product/DelSaler': remove,

  '/api/Product/CustomerAudit': ({ ID, AuditStatus, AuditResult }, context) => {
    const audited = find(ID, context)
    if (audited.Status === 1) throw new Refusal(-1, '该客户已审核通过，无需再次审核')
    if (!AuditStatus && !AuditResult) throw new Refusal(-1, '不通过的审核需要注明原因')
    Object.assign(audited, { Status: AuditStatus ? 1 : -1, AuditResult })
  },
  '/api/product/CreateSalerAccount': ({ ID, Account, Pwd }, context) => {
    const { world } = context
    const dealer = find(ID, context)
    const prefix = settings(world).DealerAccountPre ?? ''
    if (!Account || Account === prefix || !Pwd) throw new Refusal(-1, '登录账号和初始密码不能为空')
    if (dealer.AccountStatus) throw new Refusal(-1, '该经销商已开启登录账号')
    if (logins(world)[Account]) throw new Refusal(-1, `登录账号 ${Account} 已被使用`)
    logins(world)[Account] = dealer.ID
    dealer.AccountStatus = 1
  },
  '/api/product/CloseSalerAccount': ({ ID }, context) =>
    closeLogin(find(ID, context), context.world),
}
