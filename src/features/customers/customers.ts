import type { Fact } from '@/components/Facts.vue'
import type { Customer } from '@/records/customer'
import { isSameId } from '@/records/ids'
import { agrees, handOver, toast } from '@/screen'
import { store } from '@/store'
import { submit } from '@/utils/forms/action'
import { editOnPage } from '@/utils/forms/recordEditing'
import { ToUrl } from '@/utils/navigation'
import { ShowDate } from '@/utils/QLib/text'
import { hasAction } from '@/utils/rights'

/** Key under which lists hand over a customer to the page that works on it. */
export const CUSTOMER = 'CustomerItem'

/** Whether the user may edit or audit customers, by the rights of their menu entry. */
export const hasCustomerRight = (right: '编辑' | '审核') => hasAction('销售信息', '客户管理', right)

/** Whether the user manages a customer. */
export const isMyCustomer = ({ CreaterID }: Customer) =>
  !!CreaterID && isSameId(CreaterID, store.AccountInfo?.StoreStaffID)

export const customerFacts = (customer: Customer): Record<string, Fact> => ({
  联系人: customer.Contacter,
  联系方式: customer.Tel,
  客户经理: customer.Creater,
  创建日期: ShowDate(customer.CreateTime),
  信用代码: customer.EnterpriseCreditCode,
  开户行: customer.EnterpriseBank,
  开户行账号: customer.EnterpriseBankNo,
  负责区域: customer.Province + customer.City + customer.County,
  联系地址: customer.Address,
  备注: customer.StoreRemark,
  审核失败: customer.Status === -1 && { text: customer.AuditResult, tone: 'bad' },
})

export const editCustomer =
  (page: string) => (customer: Customer, latest: () => Promise<Customer | undefined>) =>
    editOnPage(page, customer, latest, { type: 'Edit' })

export function openNewFollowUp(customer: Customer) {
  handOver(CUSTOMER, customer)
  const title = `创建${customer.SalerName}的拜访跟进信息`
  return ToUrl('/pages/Customer/CreateCustomerRelationship', {}, title)
}

export const showFollowUps = ({ ID, SalerName }: Customer) =>
  ToUrl('/pages/Customer/CustomerRelationships', { CustomerID: ID }, `${SalerName}的拜访跟进信息`)

/** Asks twice. Resolves to true once the customer is deleted. */
export async function deleteCustomer({ ID }: Customer): Promise<boolean> {
  for (const question of ['确认', '再次确认']) {
    const message = `${question}删除当前选中客户(经销商)?\n删除后将无法恢复！\n请谨慎操作！`
    if (!(await agrees({ message, danger: 'confirm' }))) return false
  }
  await submit('/api/Customer/DelCustomer', { ID })
  toast.good('删除成功')
  return true
}

/** Opens the page that a quick task of the Work tab asks for. */
export function startQuickTask(Action?: string) {
  if (Action === 'Create') ToUrl('/pages/Customer/CreateOrEditCustomer', { type: 'Add' })
  if (Action === 'Flow')
    ToUrl('/pages/Customer/CreateCustomerRelationship', {}, '登记新的维护跟进信息')
}
