/*
 * Checks the menu table against the app's pages and the glyphs of Remix Icon, and samples which
 * roles see which entries. Both tests go through `entriesOf`, which calls `menusOf` with a member
 * that has nothing but role names and flattens the result into one list.
 */
import glyphs from 'remixicon/fonts/remixicon.glyph.json'
import { expect, test } from 'vitest'
import { pages } from '../../src/pages'
import { worldOf } from '../world'
import { menusOf } from './menus'
import type { Member } from './staff'

/** Glyphs of menus that have another name in Remix Icon. */
const ownGlyphs =
  /^(chanpin|fact_check|jihua|jingxiaoshang|saomachuku|saomaruku|suyuan1?|touliao|wuliao|xinzengcaigoujiludan)$/

const world = worldOf('world=menus')
const entriesOf = (RoleNames: string | null) =>
  menusOf({ RoleNames } as Member, world, 'http://company').flatMap(
    ({ BannerSubMenus }) => BannerSubMenus ?? [],
  )

test('every menu entry leads to a page and has a glyph', () => {
  for (const { MenuName, WebUrl, Icon } of entriesOf('超级管理员')) {
    // Pages outside the app start with the origin passed in `entriesOf`, so only their prefix is
    // checked.
    expect(WebUrl.startsWith('http') || WebUrl in pages, `${MenuName}: ${WebUrl}`).toBe(true)
    // Takes `team-line` from `icon-team-line text-brown`.
    const glyph = /^icon-(\S+)/.exec(Icon)?.[1] ?? ''
    expect(glyph in glyphs || ownGlyphs.test(glyph), `${MenuName}: ${glyph}`).toBe(true)
  }
})

test('a role gets the menus that fit it', () => {
  const names = (role: string | null) => entriesOf(role).map(({ MenuName }) => MenuName)
  expect(names('仓管')).toContain('产品盘点')
  expect(names('销售')).not.toContain('产品盘点')
  expect(names('财务')).not.toContain('员工信息')
  expect(names(null)).toEqual([])
})
