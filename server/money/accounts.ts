import type { Request } from '../../src/records'
import type { StoreAccountLog } from '../../src/records/money'
import { sumOf } from '../../src/utils/amounts/exact'
import { now } from '../clock'
import { accounts, journal } from '../company/money'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { page } from '../paging'
import { saleBills } from '../sales/saleBills'
import { isVisibleTo, newNumber, ownOrganisation, recordHandlers } from '../storedRecords'
import type { World } from '../world'

const account = recordHandlers(accounts, 'ID', {
  ID: newNumber,
  StoreID: ownOrganisation,
  CreateTime: now,
  IsDefault: () => 0 as const,
  AccountBalance: () => 0,
})

const sum = (entries: StoreAccountLog[], start = 0) =>
  sumOf([start, ...entries.map(({ ChangeAmount }) => ChangeAmount)]).value

/** Returns the accounts with their current balances. */
export const balances = (world: World) =>
  accounts(world).map((row) => {
    const own = journal(world).filter(({ AccountID }) => AccountID === row.ID)
    return { ...row, AccountBalance: sum(own, row.AccountBalance) }
  })

function entries(
  { InOut, AccountID }: Pick<Request<'/api/Store/QueryStoreAccountLogs'>, 'InOut' | 'AccountID'>,
  context: MemberContext,
) {
  const isWanted = ({ ChangeAmount }: StoreAccountLog) =>
    InOut === 1 ? ChangeAmount < 0 : InOut === 2 ? ChangeAmount > 0 : true
  return journal(context.world)
    .filter(isVisibleTo(context))
    .filter((entry) => isWanted(entry) && (!AccountID || entry.AccountID === Number(AccountID)))
}

export const accountOperations: Handlers = {
  '/api/Store/QueryStoreAccounts': (query, { world }) =>
    page(balances(world), query, ['AccountType', 'AccountNo', 'AccountDesc']),
  '/api/store/CreateStoreAccount': (sent, context) => {
    account.create(sent, context).AccountBalance = Number(sent.AccountBalance) || 0
  },
  '/api/store/EditStoreAccount': account.modify,
  '/api/Store/SetDefaultAccount': ({ AccountID }, context) => {
    const { ID, StoreID } = account.readOwn({ ID: AccountID }, context)
    for (const row of accounts(context.world)) {
      if (row.StoreID === StoreID) row.IsDefault = row.ID === ID ? 1 : 0
    }
  },
  '/api/Store/DelStoreAccount': ({ AccountID }, context) => {
    const isAwaited = saleBills(context.world).some(
      ({ isOpen, terms }) => isOpen && terms?.AccountID === Number(AccountID),
    )
    if (isAwaited) throw new Refusal(-1, '有待采集的销售单收款到此账户，不能删除')
    return account.remove({ ID: AccountID }, context)
  },
  '/api/store/RecordStoreAccountLog': ({ PayType, ...entry }, context) => {
    const { AccountType, StoreID } = account.readOwn({ ID: entry.AccountID }, context)
    journal(context.world).unshift({ ...entry, AccountType, StoreID, CreateTime: now() })
  },
  '/api/Store/QueryStoreAccountLogs': (query, context) =>
    page(entries(query, context), query, ['LogType', 'BillNo', 'Remark'], 'OperatingTime'),
  '/api/store/QueryStoreAccountLogstatistics': (query, context) => {
    const income = entries({ ...query, InOut: 2 }, context)
    const outlay = entries({ ...query, InOut: 1 }, context)
    return {
      IncomeAmount: sum(income),
      IncomeCount: income.length,
      OutlayAmount: -sum(outlay),
      OutlayCount: outlay.length,
      TotalAmount: sum([...income, ...outlay]),
    }
  },
}
