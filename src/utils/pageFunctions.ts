import type { Menu, Org, SubMenu } from '@/records/account'
import { type Id, isSameId } from '@/records/ids'
import { address, openPage, replacePage, toast } from '@/screen'
import { store } from '@/store'
import { FileLogger, toJson } from './FileLogger'
import { shortPackageName } from './QLib/packages'

type Params = Record<string, string | number>

/** Opens a page by its address, without any question of rights. */
export async function ToUrl(url: string, params: Params = {}, pageName = '') {
  if (!url) return
  try {
    if (url.startsWith('http')) {
      const Url = address(url, { from: 'corvapp', ...params })
      await openPage(address('/pages/Tabbar/WebView', { Url }))
    } else {
      await openPage(address(url, { PageName: pageName, ...params }))
    }
  } catch (error) {
    console.warn(error)
    toast('功能实现中')
  }
}

/** Opens the entry page of a business area by the names of its menu and sub-menu. */
export async function ToPage(
  menuName: string,
  subMenuName: string,
  params: Params = {},
  replace = false,
) {
  const menu = findMenu(menuName)
  const subMenu = findSubMenu(menuName, subMenuName)
  if (!subMenu) {
    if (!menu && menuName === 'TEST' && subMenuName === 'TEST')
      return openBuiltIn('/pages/Tabbar/Demo')
    if (menu && menuName === '企业资料' && subMenuName === '组织信息') {
      return openBuiltIn('/pages/Company/StoreOrg/index')
    }
    return toast.bad('暂无权限')
  }
  const { WebUrl } = subMenu
  if (!WebUrl) return toast('功能未实现')
  if (WebUrl.startsWith('http')) {
    try {
      await openPage(address('/pages/Tabbar/WebView', { Url: WebUrl }))
    } catch (error) {
      FileLogger.log(`打开页面异常[${WebUrl}]:${toJson(error)}`)
    }
    return
  }
  const target = address(WebUrl, { PageName: subMenuName, ...params })
  try {
    await (replace ? replacePage : openPage)(target)
  } catch (error) {
    FileLogger.log(`${replace ? 'RedirectTo' : 'navigateTo'}页面异常[${target}]:${toJson(error)}`)
    toast('功能实现中')
  }
}

async function openBuiltIn(path: string) {
  try {
    await openPage(path)
  } catch (error) {
    console.warn(error)
    toast('功能实现中')
  }
}

const findMenu = (name: string): Menu | undefined =>
  store.AppActions.find((menu) => menu.MenuName === name)

const findSubMenu = (menuName: string, name: string): SubMenu | undefined =>
  findMenu(menuName)?.BannerSubMenus?.find((subMenu) => subMenu.MenuName === name)

/** Whether the user has a menu entry. */
export const hasMenu = (menuName: string, subMenuName: string) =>
  findSubMenu(menuName, subMenuName) !== undefined

/** Whether the user may perform an action of a menu entry; an empty action asks for the entry alone. */
export function hasAction(menuName: string, subMenuName: string, actionName: string) {
  const subMenu = findSubMenu(menuName, subMenuName)
  return !!subMenu && (actionName === '' || !!subMenu.Actions?.includes(actionName))
}

/** Asks for a menu entry. Without a callback a refusal is shown; with one it is silent. */
export const CheckMenu = (menuName: string, subMenuName: string, callback?: () => void) =>
  granted(hasMenu(menuName, subMenuName), callback)

/** Asks for an action of a menu entry, in the same way. */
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

/** A package's name, in the short form where the company has chosen it. */
export function ToPackageName(name?: string | null): string {
  if (!name) return ''
  return store.PlatformConfig.ProductPackageShortName === '1' ? shortPackageName(name) : name
}

/** Whether the company is divided into organisations. */
export const orgsEnabled = () => store.PlatformConfig.EnableStoreOrg === '1'

export const ToOrgName = (storeID: Id): string =>
  store.Orgs.find((org) => isSameId(org.StoreID, storeID))?.OrgName || '-未知-'

/** Whether the user is to be offered a choice of organisations. */
export function CheckShowOrg(): boolean {
  const account = store.AccountInfo
  return orgsEnabled() && !!account && (account.IsSuper === 1 || account.OrgIDs?.length > 1)
}

/** The name of a record's organisation, for those who see the records of several. Not every record tells. */
export const shownOrg = (storeID: Id) => !!storeID && CheckShowOrg() && ToOrgName(storeID)

/** The organisations that the user may work in. */
export function offeredOrgs(): Org[] {
  const { IsSuper, OrgIDs = [] } = store.AccountInfo ?? {}
  return IsSuper === 1
    ? store.Orgs
    : store.Orgs.filter((org) => OrgIDs.some((id) => isSameId(id, org.StoreID)))
}

/** Whether a record of this organisation is the user's to change. */
export const IsSelfOrg = (storeID: Id): boolean =>
  !orgsEnabled() || (!!store.AccountInfo && isSameId(storeID, store.AccountInfo.CurrentStoreID))

export const CurrentStoreID = (): number | '' =>
  (orgsEnabled() && store.AccountInfo?.CurrentStoreID) || ''
