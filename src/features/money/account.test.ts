import { expect, test, vi } from 'vitest'
import { useAccount } from './account'

const servers = vi.hoisted(() => ({ keeps: '1', mayTell: true, accounts: [] as object[] }))
vi.mock('@/utils/QLib/settings', () => ({
  settingsIfKnown: async () => (servers.keeps ? { EnableStoreAccount: servers.keeps } : undefined),
}))
vi.mock('@/utils/servers/request', () => ({
  Post: async () => ({ ArrayData: servers.accounts }),
  unlessRefused: async (read: () => unknown) => (servers.mayTell ? read() : undefined),
  watchRefusals: () => () => '服务繁忙',
  noToast: {},
}))

const bank = { ID: 7, AccountType: '基本户', IsDefault: 0 }
const wallet = { ID: 8, AccountType: '零钱', IsDefault: 1 }

test.each([
  // Columns: whether the company keeps accounts, those listed, the default, whether one must be chosen.
  // The servers refuse to tell an empty setting.
  ['1', [bank, wallet], '零钱', true],
  ['1', [bank], '', true],
  ['1', [], '', false],
  ['0', [bank], '', false],
  ['', [bank], '', true],
  ['', [], '', false],
])('with %s and %j', async (keeps, accounts, usual, isNeeded) => {
  Object.assign(servers, { keeps, accounts })
  const account = useAccount('收款账户')
  expect(await account.read()).toEqual({ StoreAccount: usual })
  expect(account.check(100, { StoreAccount: '' })).toEqual([!isNeeded, '请选择收款账户'])
  expect(account.check(0, { StoreAccount: '' })[0]).toBe(true)
})

test('while accounts are refused, bills can be submitted without a payment', async () => {
  Object.assign(servers, { keeps: '1', mayTell: false, accounts: [bank] })
  const account = useAccount('收款账户')
  expect(await account.read()).toEqual({ StoreAccount: '' })
  expect(account.check(0, { StoreAccount: '' })[0]).toBe(true)
  const [isAllowed, otherwise] = account.check(100, { StoreAccount: '' })
  expect([isAllowed, otherwise]).toEqual([false, expect.stringContaining('收款账户：服务繁忙')])
  servers.mayTell = true
  await account.read()
  expect(account.check(100, { StoreAccount: '基本户' })[0]).toBe(true)
})

test('money goes into the account that was chosen, also when two have one name', async () => {
  const banks = ['01', '02'].map((AccountNo, ID) => ({ ID, AccountType: '银行', AccountNo }))
  Object.assign(servers, { keeps: '1', accounts: [...banks, wallet] })
  const account = useAccount('收款账户')
  await account.read()
  expect(account.names.value).toEqual(['银行 01', '银行 02', '零钱'])
  const named = { StoreAccount: '银行', AccountID: 1 }
  expect(account.forBill({ StoreAccount: '银行 02' })).toEqual(named)

  // A name without an id means the first account of that name, even if another is the default.
  Object.assign(servers, { accounts: [banks[0], { ...banks[1], IsDefault: 1 }] })
  const byName = useAccount('收款账户', true)
  expect(await byName.read()).toEqual({ StoreAccount: '' })
  expect(byName.names.value).toEqual(['银行 01'])
  expect(byName.forBill({ StoreAccount: '银行 01' })).toEqual({ StoreAccount: '银行' })
})
