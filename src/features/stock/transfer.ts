import { ref, useTemplateRef } from 'vue'
import type { ListedWarehouse } from '@/components/chooser/warehouses'
import { store } from '@/store'
import { askDeduction } from './stockBill'
import type { Ware } from './wares'

export interface Route {
  from?: ListedWarehouse
  to?: ListedWarehouse
}

/** Converts a route to the form of applications, where each side is an organisation. */
export const routeOfApplication = ({ from, to }: Route) => ({
  OutStoreID: from?.StoreID ?? 0,
  OutWarehouseID: from?.ID ?? 0,
  OutWarehouseName: from?.Name ?? '',
  InStoreID: to?.StoreID ?? 0,
  InWarehouseID: to?.ID ?? 0,
  InWarehouseName: to?.Name ?? '',
})

/** Converts a route to the form of bills: both sides are the company, as servers know the organisations. */
export function routeOfBill(route: Route) {
  const StoreID = store.StoreInfo?.StoreID ?? 0
  return { ...routeOfApplication(route), OutStoreID: StoreID, InStoreID: StoreID }
}

/** What all transfers of stock have in common. The page needs `RouteFields` with the ref `warehouses`. */
export function useTransfer() {
  const route = ref<Route>({})
  const warehouses = useTemplateRef<{ isComplete(): boolean }>('warehouses')
  const transfer = {
    purpose: '调拨' as const,
    mayAdd: () => warehouses.value?.isComplete() ?? false,
    refuse: ({ name, stock }: Ware) => stock <= 0 && `【${name}】没有多余库存数量可供调出`,
    askDeduction: ({ length }: unknown[]) =>
      askDeduction(
        '库存调拨出库提醒',
        `本次共有【${length}】项库房项目调拨请求
对于此操作系统需要对原库房做出库处理。由于项目分不同批次采购，所以需要您决定如何出库调拨的项目:`,
      ),
    OutWarehouseName: () => route.value.from?.Name ?? '',
  }
  return { route, transfer }
}
