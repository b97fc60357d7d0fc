import { storage } from '@/platform/storage'
import type { Menu, SubMenu } from '@/records/account'
import { events, toast } from '@/screen'
import { SetAppActions, store } from '@/store'
import { FileLogger } from '@/utils/device/FileLogger'
import { Post } from '@/utils/servers/request'

const activation: SubMenu = {
  MenuName: '码激活售出',
  Icon: 'icon-qr-code-line text-brown op-16',
  WebUrl: '/pages/Sale/ActivationPreCollectionFromDemandBill',
  Actions: [],
  Models: [],
  BannerSubMenus: [],
  GroupBannerSubMenus: {},
  Group: '销售发货',
  OrderIndex: 105025,
  PMenuName: '',
  Platform: '',
}

/**
 * Loads what the user's roles grant, and builds the app's menus from it. If nothing is granted, clears the
 * menus at the start, but keeps the old ones during work.
 */
export async function LoadMenuActions({ isStart = true } = {}) {
  const menus = await Post('/api/store/StaffMenuActions')
  FileLogger.tag('【首页】', `已获取最新目录菜单：${menus.length}`)
  if (menus.length === 0) {
    toast.bad('当前角色无任何APP操作权限，请联系管理员配置')
    if (isStart) keep([])
    return
  }
  const adjusted = adjustMenus(menus, store.PlatformConfig)
  FileLogger.tag('【首页】', '缓存个人菜单项', adjusted)
  keep(adjusted)
  events.emit('ReloadApplications')
}

function keep(menus: Menu[]) {
  SetAppActions(menus)
  storage.set('AppActions', menus)
}

/** Clears the menus, as the next user may have others. */
export function forgetMenus() {
  SetAppActions([])
  storage.remove('AppActions')
}

/** Applies the company's settings, which may add an entry for sales, and choose the page for customers. */
export function adjustMenus(menus: Menu[], config: Record<string, string>): Menu[] {
  for (const menu of menus) delete menu.GroupBannerSubMenus
  const sales = menus.find((menu) => menu.MenuName === '销售信息')?.BannerSubMenus ?? []
  const ships = sales.some((entry) => entry.MenuName === '销售发货单' && entry.Group === '销售发货')
  if (config.PreCollection === '1' && ships) sales.push(activation)
  const customers = sales.find((entry) => entry.MenuName === '客户管理')
  if (customers) {
    customers.WebUrl =
      config.EnableDealer === '1' ? '/pages/Customer/Index' : '/pages/Customer/CustomerNomal'
  }
  return menus
}
