import { computed } from 'vue'
import type { Fact } from '@/components/Facts.vue'
import { currentPosition } from '@/platform/position'
import type { CustomerRelationship, NewRelationship } from '@/records/customer'
import { events, toast } from '@/screen'
import type { EntryOptions, useEntry } from '@/utils/forms/entry'
import { formatDate } from '@/utils/QLib/dates'
import { useAnswer } from '@/utils/servers/reading'
import { Post } from '@/utils/servers/request'

export const followUpFacts = (row: CustomerRelationship): Record<string, Fact> => ({
  记录员工: row.Creater,
  记录详情: row.Desc,
  发生时间: row.CreateTime,
  发生地址: row.Address,
  记录时间: row.RecordTime,
  备注信息: row.Remark || '暂无',
})

const nowhere = {
  Country: '',
  Province: '',
  City: '',
  County: '',
  Address: '',
  Latitude: 0,
  Longitude: 0,
}

/** Returns an empty record, as nothing carries over from one customer to the next. */
export const newFollowUp = (): NewRelationship => ({
  CustomerID: 0,
  Type: '',
  Desc: '',
  DocUrl: '',
  CreateTime: formatDate(new Date(), 'YYYY-MM-DD HH:mm'),
  ...nowhere,
})

/** The form for a contact with a customer, on a page or in a popup. */
export const followUpForm = (
  customer: () => string | undefined,
  saved?: () => unknown,
): EntryOptions<NewRelationship> => ({
  checks: ({ CustomerID, Type, Desc }) => [
    [CustomerID, '选择客户(经销商)'],
    [Type, '请输入记录类型'],
    [Desc, '请输入记录详情', '详情描述'],
  ],
  saving: '请求中...',
  save: (fields) => Post('/api/product/CreateCustomerRelationship', fields),
  onSaved() {
    toast.good('创建跟进记录成功')
    events.emit('ReloadCustomers')
    saved?.()
  },
  about: ({ Type, Desc }) => `${customer()} ${Type}：${Desc}`,
  listPage: '/pages/Customer/CustomerRelationships',
})

/** Suggestions for the form: the usual types, and the current place of the phone. */
export function useFollowUpHelp({
  entry,
  refresh,
}: Pick<ReturnType<typeof useEntry<NewRelationship>>, 'entry' | 'refresh'>) {
  const own = useAnswer(() => Post('/api/Product/QueryCustomerRelationshipTypes', {}))
  const usual = ['线上咨询', '线下拜访', '活动推广', '商务宴请', '展销活动']
  const types = computed(() => [...new Set([...(own.value ?? []), ...usual])])

  /** Fills in the record that is open now, even if the answer comes after the next one was opened. */
  async function locate() {
    const record = entry.value
    const position = await currentPosition()
    if (!position) return
    const { latitude: Lat, longitude: Lng } = position
    const place = await Post('/api/Store/Regeo', { Lng, Lat })
    const { Country, Province, City, County, Address, Latitude, Longitude } = place
    refresh({ Country, Province, City, County, Address, Latitude, Longitude }, record)
  }

  return { types, locate }
}
