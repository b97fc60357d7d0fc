import { computed, ref } from 'vue'
import type { StoreAccount } from '@/records/money'
import type { AccountNamed, Settlement } from '@/records/settlements'
import type { Check } from '@/utils/forms/checks'
import { CurrentStoreID } from '@/utils/organisations'
import { settingsIfKnown } from '@/utils/QLib/settings'
import { readAllRows } from '@/utils/servers/pages'
import { noToast, ServerFailure } from '@/utils/servers/request'

type Chosen = Pick<Settlement, 'StoreAccount'>

/**
 * The account of the user's organisation that pays or is paid. `AccountField` chooses it. None is required if
 * there are no accounts. While the servers refuse to list them, only bills without a payment can be submitted.
 *
 * With `isNamedOnly`, bills lack its id. Servers take the first of that name, so others aren't offered.
 */
export function useAccount(label: string, isNamedOnly = false) {
  const accounts = ref<StoreAccount[]>([])
  /** Why the servers refuse to list the accounts. Empty if they don't. */
  const refusal = ref('')

  const isFirst = ({ ID, AccountType }: StoreAccount) =>
    accounts.value.find((other) => other.AccountType === AccountType)?.ID === ID
  const offered = computed(() => (isNamedOnly ? accounts.value.filter(isFirst) : accounts.value))

  /** Returns the account's name, with its number if several share the name, such as two banks called 银行. */
  function nameOf({ AccountType, AccountNo }: StoreAccount) {
    const named = accounts.value.filter((other) => other.AccountType === AccountType)
    return named.length > 1 ? `${AccountType} ${AccountNo}` : AccountType
  }

  /** Loads the accounts, and returns the default one. */
  async function read(): Promise<Chosen> {
    const { value: settings } = await settingsIfKnown(['EnableStoreAccount'])
    // If the setting is refused, look for accounts: a payment without one would be missing from its balance.
    const hasAccounts = !settings || settings.EnableStoreAccount === '1'
    try {
      accounts.value = hasAccounts ? await readAccounts() : []
      refusal.value = ''
    } catch (failure) {
      // Not everyone may see the accounts. That only matters once money moves, so `check` reads them again then.
      if (!(failure instanceof ServerFailure && failure.isRefusal)) throw failure
      accounts.value = []
      refusal.value = failure.reason
    }
    const usual = offered.value.filter(({ IsDefault }) => IsDefault === 1).pop()
    return { StoreAccount: usual ? nameOf(usual) : '' }
  }

  async function readFor(chosen: Chosen) {
    const { StoreAccount } = await read()
    chosen.StoreAccount ||= StoreAccount
  }

  return {
    label,
    names: computed(() => offered.value.map(nameOf)),
    read,
    /** Requires an account if money moves. For the `checks` of a form. */
    check(payment: number, chosen: Chosen): Check {
      if (!refusal.value)
        return [!accounts.value.length || !payment || chosen.StoreAccount, `请选择${label}`]
      const otherwise = `未能读取${label}：${refusal.value}\n请稍后再提交，或由财务登记`
      // Not awaited, as the user can submit without a payment meanwhile.
      return [!payment, otherwise, () => void readFor(chosen).catch(() => {})]
    },
    /** Returns the account as bills send it: with its id, unless `isNamedOnly`. */
    forBill({ StoreAccount }: Chosen): Chosen & AccountNamed {
      const account = accounts.value.find((one) => nameOf(one) === StoreAccount)
      if (!account) return { StoreAccount }
      const { AccountType, ID } = account
      return { StoreAccount: AccountType, ...(!isNamedOnly && { AccountID: ID }) }
    },
  }
}

const readAccounts = () =>
  readAllRows('/api/Store/QueryStoreAccounts', { StoreID: CurrentStoreID(), PageSize: 20 }, noToast)
