import type { Request } from '../../src/records'
import type { StoreAccountLog } from '../../src/records/money'
import { sumOf } from '../../src/utils/amounts/exact'
import { now } from '../clock'
import { accounts, journal } from '../company/money'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { isSeen, kept, newNumber, ownOrganisation } from '../kept'
import { page } from '../paging'
import { saleBills } from '../sales/saleBills'
import type { World } from '../world'

const account = kept(accounts, 'ID', {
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
  visit: Signed,
) {
  const isWanted = ({ ChangeAmount }: StoreAccountLog) =>
    InOut === 1 ? ChangeAmount < 0 : InOut === 2 ? ChangeAmount > 0 : true
  return journal(visit.world)
    .filter(isSeen(visit))
    .filter((entry) => isWanted(entry) && (!AccountID || entry.AccountID === Number(AccountID)))
}

export const accountOperations: Handlers = {
  '/api/Store/QueryStoreAccounts': (query, { world }) =>
    page(balances(world), query, ['AccountType', 'AccountNo', 'AccountDesc']),
  '/api/store/CreateStoreAccount': (sent, visit) => {
    account.create(sent, visit).AccountBalance = Number(sent.AccountBalance) || 0
  },
  '/api/store/EditStoreAccount': account.modify,
  '/api/Store/SetDefaultAccount': ({ AccountID }, visit) => {
    const { ID, StoreID } = account.readOwn({ ID: AccountID }, visit)
    for (const row of accounts(visit.world)) {
      if (row.StoreID === StoreID) row.IsDefault = row.ID === ID ? 1 : 0
    }
  },
  '/api/Store/DelStoreAccount': ({ AccountID }, visit) => {
    const isAwaited = saleBills(visit.world).some(
      ({ isOpen, terms }) => isOpen && terms?.AccountID === Number(AccountID),
    )
    if (isAwaited) throw new Refusal(-1, '有待采集的销售单收款到此账户，不能删除')
    return account.remove({ ID: AccountID }, visit)
  },
  '/api/store/RecordStoreAccountLog': ({ PayType, ...entry }, visit) => {
    const { AccountType, StoreID } = account.readOwn({ ID: entry.AccountID }, visit)
    journal(visit.world).unshift({ ...entry, AccountType, StoreID, CreateTime: now() })
  },
  '/api/Store/QueryStoreAccountLogs': (query, visit) =>
    page(entries(query, visit), query, ['LogType', 'BillNo', 'Remark'], 'OperatingTime'),
  '/api/store/QueryStoreAccountLogstatistics': (query, visit) => {
    const income = entries({ ...query, InOut: 2 }, visit)
    const outlay = entries({ ...query, InOut: 1 }, visit)
    return {
      IncomeAmount: sum(income),
      IncomeCount: income.length,
      OutlayAmount: -sum(outlay),
      OutlayCount: outlay.length,
      TotalAmount: sum([...income, ...outlay]),
    }
  },
}
