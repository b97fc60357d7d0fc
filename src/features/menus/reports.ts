import { store } from '@/store'
import { groupEntries } from './groups'

export const REPORTS = '统计报表'

export const reportGroups = () =>
  groupEntries(store.AppActions.find((menu) => menu.MenuName === REPORTS)?.BannerSubMenus)
