import type { Menu, SubMenu } from '@/records/account'
import { toast } from '@/screen'
import { store } from '@/store'

export const findMenu = (name: string): Menu | undefined =>
  store.AppActions.find((menu) => menu.MenuName === name)

export const findSubMenu = (menuName: string, name: string): SubMenu | undefined =>
  findMenu(menuName)?.BannerSubMenus?.find((subMenu) => subMenu.MenuName === name)

export const hasMenu = (menuName: string, subMenuName: string) =>
  findSubMenu(menuName, subMenuName) !== undefined

/** Whether the user may perform an action of a menu entry. An empty `actionName` asks for the entry alone. */
export function hasAction(menuName: string, subMenuName: string, actionName: string) {
  const subMenu = findSubMenu(menuName, subMenuName)
  return !!subMenu && (actionName === '' || !!subMenu.Actions?.includes(actionName))
}

/** Calls `callback` if the user has the menu entry. Without a callback, a refusal shows a message. */
export const CheckMenu = (menuName: string, subMenuName: string, callback?: () => void) =>
  granted(hasMenu(menuName, subMenuName), callback)

/** Like `CheckMenu`, for an action of the entry. */
export const CheckAction = (
  menuName: string,
  subMenuName: string,
  actionName: string,
  callback?: () => void,
) => granted(hasAction(menuName, subMenuName, actionName), callback)

function granted(allowed: boolean, callback?: () => void) {
  if (allowed) callback?.()
  else if (!callback) toast.bad('暂无权限')
  return allowed
}
