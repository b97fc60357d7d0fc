import { address, back, openPage, replacePage, toast } from '@/screen'
import { FileLogger, toJson } from './device/FileLogger'
import { findMenu, findSubMenu } from './rights'

type Params = Record<string, string | number>

/** Returns the address of the page that shows external web pages. */
const webPage = (Url: string) => address('/pages/Tabbar/WebView', { Url })

async function open(target: string) {
  try {
    await openPage(target)
  } catch (error) {
    console.warn(error)
    toast.bad('功能实现中')
  }
}

/** Opens a page or web address without checking the user's rights. */
export async function ToUrl(url: string, params: Params = {}, pageName = '') {
  if (!url) return
  if (url.startsWith('http')) await open(webPage(address(url, { from: 'corvapp', ...params })))
  else await open(address(url, { PageName: pageName, ...params }))
}

/**
 * Opens the page of a menu entry if the user has the right to it. `replace` is for pages that have done their
 * work: users without the right then just go back, as the success is what counts.
 */
export async function ToPage(
  menuName: string,
  subMenuName: string,
  params: Params = {},
  replace = false,
) {
  const menu = findMenu(menuName)
  const subMenu = findSubMenu(menuName, subMenuName)
  if (!subMenu) {
    if (!menu && menuName === 'TEST' && subMenuName === 'TEST') return open('/pages/Tabbar/Demo')
    if (menu && menuName === '企业资料' && subMenuName === '组织信息')
      return open('/pages/Company/StoreOrg/index')
    return replace ? back() : toast.bad('暂无权限')
  }
  const { WebUrl } = subMenu
  if (!WebUrl) return toast.bad('功能未实现')
  if (WebUrl.startsWith('http')) {
    try {
      await openPage(webPage(WebUrl))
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
    toast.bad('功能实现中')
  }
}
