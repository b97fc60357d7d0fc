import { expect, test, vi } from 'vitest'
import { NET_ERR } from '@/records'
import { ServerFailure } from '@/utils/servers/request'
import { useAccount } from './account'

const servers = vi.hoisted(() => ({ keeps: '1', refusal: 0, accounts: [] as object[] }))
vi.mock('@/utils/QLib/settings', () => ({
  settingsIfKnown: async () =>
    servers.keeps ? { value: { EnableStoreAccount: servers.keeps } } : { refusal: '服务繁忙' },
}))
vi.mock('@/utils/servers/request', async (original) => ({
  ...(await original<typeof import('@/utils/servers/request')>()),
  async Post() {
    if (!servers.refusal) return { ArrayData: servers.accounts }
    throw new ServerFailure({ ResCode: servers.refusal, ResDesc: '服务繁忙', ResData: null })
  },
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
  expect(account.check(100, { StoreAccount: '' })).toEqual([isNeeded ? '' : true, '请选择收款账户'])
  expect(account.check(0, { StoreAccount: '' })[0]).toBe(true)
})

test('while accounts are refused, only a payment has to wait until they are read again', async () => {
  Object.assign(servers, { keeps: '1', refusal: -1, accounts: [wallet] })
  const account = useAccount('收款账户')
  expect(await account.read()).toEqual({ StoreAccount: '' })
  expect(account.check(0, { StoreAccount: '' })[0]).toBe(true)
  const chosen = { StoreAccount: '' }
  const [isAllowed, otherwise, readAgain] = account.check(100, chosen)
  expect([isAllowed, otherwise]).toEqual([false, expect.stringContaining('收款账户：服务繁忙')])
  servers.refusal = NET_ERR
  const readOnceMore = readAgain as () => void
  readOnceMore()
  await new Promise((resolve) => setTimeout(resolve))
  expect(account.check(100, chosen)[0]).toBe(false)
  servers.refusal = 0
  readOnceMore()
  await vi.waitFor(() => expect(account.check(100, chosen)[0]).toBe('零钱'))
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
