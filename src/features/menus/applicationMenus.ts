import { store } from '@/store'
import { orgsEnabled } from '@/utils/organisations'
import { type EntryGroup, groupEntries } from './groups'

interface ApplicationMenu {
  MenuName: string
  GroupSubs: EntryGroup[]
}

/** Returns the user's menus as the Application tab shows them. */
export function applicationMenus(): ApplicationMenu[] {
  const menus = store.AppActions.map(({ MenuName, Platform, BannerSubMenus }) => ({
    MenuName,
    // These are only used on computers.
    GroupSubs: Platform === 'Web' ? [] : groupEntries(BannerSubMenus),
  }))
  if (store.AccountInfo?.IsSuper === 1 && orgsEnabled()) {
    menus
      .find((menu) => menu.MenuName === '企业资料')
      ?.GroupSubs.find((group) => group.heading === '基础信息')
      ?.entries.push({ MenuName: '组织信息', Icon: 'icon-earth-line' })
  }
  return menus
}
