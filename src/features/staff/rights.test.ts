import { beforeEach, expect, test } from 'vitest'
import type { Menu } from '@/records/account'
import type { RoleMenuAction } from '@/records/people'
import { ChangeChecked, type MenuNode, rightsOf, rightsTree, withChanges } from './rights'

const menus = [
  {
    MenuName: '销售信息',
    BannerSubMenus: [
      { MenuName: '销售订货单', Actions: ['显示', '结单', '审核'] },
      { MenuName: '客户列表', Actions: [] },
    ],
  },
  { MenuName: '企业资料', BannerSubMenus: [{ MenuName: '客户列表', Actions: [] }] },
] as unknown as Menu[]

let tree: MenuNode[]
beforeEach(() => {
  tree = rightsTree(menus, [])
})

const ticked = () =>
  rightsOf('文员', tree).map(({ SubMenu, Action }) => `${SubMenu ?? ''}:${Action}`)
const tick = (sub: string | null, action: string | null, state: boolean) =>
  ChangeChecked(tree, '销售信息', sub, action, state)

test('ticking also ticks the nodes above, which stay when it is undone', () => {
  tick('销售订货单', '审核', true)
  expect(ticked()).toEqual([':显示', '销售订货单:显示', '销售订货单:审核'])
  tick('销售订货单', '审核', false)
  expect(ticked()).toEqual([':显示', '销售订货单:显示'])
})

test('ticking a menu ticks everything below it, and "显示" is not a separate action', () => {
  tick(null, null, true)
  const all = [':显示', '销售订货单:显示', '销售订货单:结单', '销售订货单:审核', '客户列表:显示']
  expect(ticked()).toEqual(all)
  const saved = rightsOf('文员', tree)
  expect(rightsOf('文员', rightsTree(menus, saved))).toEqual(saved)
  tick('客户列表', null, false)
  expect(ticked()).toEqual(all.slice(0, -1))
  tick(null, null, false)
  expect(ticked()).toEqual([])
})

test("two people who edit the same role keep each other's changes", () => {
  tick('销售订货单', '审核', true)
  const before = rightsOf('文员', tree)
  const save = (change: () => void, stored: RoleMenuAction[]) => {
    tree = rightsTree(menus, before)
    change()
    return withChanges('文员', menus, stored, before, rightsOf('文员', tree))
  }
  const first = save(() => tick('销售订货单', '审核', false), before)
  tree = rightsTree(
    menus,
    save(() => tick('客户列表', null, true), first),
  )
  expect(ticked()).toEqual([':显示', '销售订货单:显示', '客户列表:显示'])
})

test('a revoked right stays revoked, even if the menus no longer have its action', () => {
  const old = { RoleName: '文员', MenuName: '销售信息', SubMenu: '销售订货单', Action: '导出' }
  const stored: RoleMenuAction[] = [{ ...old, Platform: 'APP' }]
  tree = rightsTree(menus, stored)
  const before = rightsOf('文员', tree)
  expect(ticked()).toEqual([':显示', '销售订货单:显示'])
  tick(null, null, false)
  expect(withChanges('文员', menus, stored, before, rightsOf('文员', tree))).toEqual([])
})
