import { offer, toast } from '@/screen'
import { store } from '@/store'
import { ToUrl } from '@/utils/navigation'

const lists = {
  产品库存: '/pages/Product/ProductStorage',
  物料库存: '/pages/Storage/StorageInfo',
}

/** Searches the lists of products and materials in stock, as far as the user's menus contain them. */
export function searchStock(text: string) {
  const Keyword = text.trim()
  if (!Keyword) return
  const isInMenus = (page: string) =>
    store.AppActions.some((menu) => menu.BannerSubMenus?.some(({ WebUrl }) => WebUrl === page))
  const searches = Object.entries(lists)
    .filter(([, page]) => isInMenus(page))
    .map(([name, page]) => [name, () => ToUrl(page, { Keyword })] as const)
  if (searches.length === 0) return toast.bad('暂无权限')
  if (searches.length === 1) return searches[0][1]()
  return offer(`查询【${Keyword}】`, Object.fromEntries(searches))
}
