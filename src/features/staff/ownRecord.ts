import { isSameId } from '@/records/ids'
import { masked, toast } from '@/screen'
import { store } from '@/store'
import { editOnPage } from '@/utils/forms/recordEditing'
import { readAllRows } from '@/utils/servers/pages'

async function ownRecord() {
  const staff = await readAllRows('/api/Store/QueryStoreStaffs', { Keyword: '' })
  return staff.find(({ StaffID }) => isSameId(StaffID, store.AccountInfo?.StoreStaffID))
}

/** Lets users see and correct what the company has recorded about them. */
export async function editOwnRecord() {
  const record = await masked('请求中...', ownRecord)
  if (record) await editOnPage('/pages/Company/AddOrEditStaff', record, ownRecord)
  else toast.bad('未找到您的员工信息')
}
