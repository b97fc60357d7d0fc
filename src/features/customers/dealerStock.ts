import { computed } from 'vue'
import type { Toned } from '@/components/Facts.vue'
import type { CustomerStorage } from '@/records/customer'
import { askCount } from '@/screen'
import { store } from '@/store'
import { $c } from '@/utils/amounts/exact'
import { submit } from '@/utils/forms/action'
import { ToUrl } from '@/utils/navigation'
import { NumFormat } from '@/utils/QLib/numbers'
import { useAnswer } from '@/utils/servers/reading'
import { noToast, Post } from '@/utils/servers/request'

/** Whether staff register what they count at dealers. */
export const countsAtDealers = () => store.PlatformConfig.StorageLogCount === '1'

/** Whether the company lets this app show what is left at dealers by its own records. False until known. */
export function useStorageSetting() {
  const settings = useAnswer(() =>
    Post('/api/Store/StoreSettingObjByKeys', { SKeys: 'APPUnShowDealerStorage' }, noToast),
  )
  return computed(() => !!settings.value && settings.value.APPUnShowDealerStorage !== '1')
}

type Held = Pick<CustomerStorage, 'StorageCount' | 'SurplusCount' | 'LogCount'>

/** Returns `part` in percent of `whole`; "--" if `whole` is 0. */
const percent = (part: number, whole: number, sign: string) =>
  whole ? `${NumFormat($c(part).divide(whole).multiply(100).value)}${sign}` : '--'

/** Returns how much of the goods has gone, by the records and by the last count, and the ratio of both. */
export function ratesOf({ StorageCount, SurplusCount, LogCount }: Held) {
  const gone = $c(StorageCount).subtract(SurplusCount).value
  const counted = LogCount === null ? 0 : $c(StorageCount).subtract(LogCount).value
  return {
    gone: percent(gone, StorageCount, ' %'),
    counted: LogCount === null ? '--' : percent(counted, StorageCount, ' %'),
    compared: percent(gone, counted, '%'),
  }
}

/**
 * Returns the figure in the corner of a card. For a single dealer, it is 0% while nothing has gone, or if the
 * company doesn't count at dealers.
 */
export function cornerOf(held: Held, isOneDealer: boolean): Toned {
  const isZero = isOneDealer && (!countsAtDealers() || held.StorageCount === held.SurplusCount)
  const text = isZero ? '0%' : countsAtDealers() ? ratesOf(held).compared : '--'
  return { text, tone: 'action' }
}

/** Returns what can be done with a dealer's stock. Counts can only be registered if there already is one. */
export function actionsForDealerStock(
  storage: CustomerStorage,
  { CustomerID, ShowBill = '' }: { CustomerID: string | number; ShowBill?: string | number },
  reload: () => unknown,
) {
  const { ProductPackageID, StorageID, LogCount } = storage
  const open =
    (name: string, params: Record<string, string | number>, title = '') =>
    () =>
      ToUrl(`/pages/Customer/${name}`, params, title)
  return {
    入库详情: open('CustomerStorageInLogs', { CustomerID, ProductPackageID, ShowBill }),
    出库详情: open('CustomerStorageOutLogs', { CustomerID, ProductPackageID }),
    库存日志: open('CustomerStorageItemLogs', { CustomerID, ProductPackageID }),
    ...(countsAtDealers() &&
      LogCount !== null && {
        登记库存记录: open(
          'CustomerStorageLogCounts',
          { StorageID: StorageID ?? '' },
          '库存登记记录',
        ),
        登记新的库存数量: () => register(storage, reload),
      }),
  }
}

async function register({ StorageID, PackageUnit }: CustomerStorage, reload: () => unknown) {
  const count = await askCount({
    title: '登记新的库存数量',
    message: '录入后将更新此客户的此规格产品库存登记数量',
    placeholder: '输入规格数量',
    notNumber: '输入规格数量无效，请重新录入',
    unit: PackageUnit,
    save: (LogCount) => submit('/api/Customer/RecordStorageLogCount', { LogCount, StorageID }),
  })
  if (count !== undefined) reload()
}
