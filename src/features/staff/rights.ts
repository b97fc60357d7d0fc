import type { Menu } from '@/records/account'
import type { RoleMenuAction } from '@/records/people'

/** The app's menus for editing the rights of a role. All nodes can be ticked, and are folded at first. */
export interface MenuNode {
  MenuName: string
  Checked: boolean
  MenuShow: boolean
  SubMenus: SubMenuNode[]
}

interface SubMenuNode {
  SubName: string
  Checked: boolean
  MenuShow: boolean
  Actions: { ActionName: string; Checked: boolean }[]
}

/** The action that grants a menu or an entry itself. */
const SHOW = '显示'

export function rightsTree(AllActions: Menu[], RoleActions: RoleMenuAction[]): MenuNode[] {
  const held = new Set<string>()
  const key = (...names: (string | null)[]) => names.join('\n')
  for (const { MenuName, SubMenu, Action } of RoleActions) {
    held
      .add(MenuName)
      .add(key(MenuName, SubMenu))
      .add(key(MenuName, SubMenu, Action))
  }
  return AllActions.map(({ MenuName, BannerSubMenus }) => ({
    MenuName,
    Checked: held.has(MenuName),
    MenuShow: false,
    SubMenus: (BannerSubMenus ?? []).map(({ MenuName: SubName, Actions }) => ({
      SubName,
      Checked: held.has(key(MenuName, SubName)),
      MenuShow: false,
      Actions: (Actions ?? []).map((ActionName) => ({
        ActionName,
        Checked: held.has(key(MenuName, SubName, ActionName)),
      })),
    })),
  }))
}

/** Ticks or unticks a node with all below it. Ticking also ticks the nodes above, which then stay ticked. */
export function ChangeChecked(
  tree: MenuNode[],
  MenuName: string,
  SubName: string | null,
  ActionName: string | null,
  Checked: boolean,
) {
  const menu = tree.find((node) => node.MenuName === MenuName)
  if (!menu) return
  for (const sub of menu.SubMenus) {
    if (SubName !== null && sub.SubName !== SubName) continue
    for (const action of sub.Actions) {
      if (ActionName === null || action.ActionName === ActionName) action.Checked = Checked
    }
    if (ActionName === null) sub.Checked = Checked
    else sub.Checked ||= sub.Actions.some((action) => action.Checked)
  }
  if (SubName === null) menu.Checked = Checked
  else menu.Checked ||= menu.SubMenus.some((sub) => sub.Checked)
}

/** Returns what is ticked, as the server stores it. Omits all that is below an unticked menu. */
export function rightsOf(RoleName: string, tree: MenuNode[]): RoleMenuAction[] {
  const right = (MenuName: string, SubMenu: string | null, Action: string): RoleMenuAction => ({
    RoleName,
    MenuName,
    SubMenu,
    Action,
    Platform: 'APP',
  })
  return tree
    .filter((menu) => menu.Checked)
    .flatMap(({ MenuName, SubMenus }) => [
      right(MenuName, null, SHOW),
      ...SubMenus.flatMap(({ SubName, Checked, Actions }) => [
        ...(Checked ? [right(MenuName, SubName, SHOW)] : []),
        ...Actions.filter((action) => action.Checked && action.ActionName !== SHOW).map(
          ({ ActionName }) => right(MenuName, SubName, ActionName),
        ),
      ]),
    ])
}

/** Returns the current rights of a role, with the changes that this user has made since reading them. */
export function withChanges(
  RoleName: string,
  menus: Menu[],
  stored: RoleMenuAction[],
  before: RoleMenuAction[],
  after: RoleMenuAction[],
): RoleMenuAction[] {
  // As shown to the user, a right whose action no longer exists counts for its entry and menu.
  const now = rightsOf(RoleName, rightsTree(menus, stored))
  const nameOf = ({ MenuName, SubMenu, Action }: RoleMenuAction) =>
    [MenuName, SubMenu, Action].join('\n')
  const had = new Set(before.map(nameOf))
  const has = new Set(after.map(nameOf))
  const merged = [
    ...now.filter((right) => has.has(nameOf(right)) || !had.has(nameOf(right))),
    ...after.filter((right) => !had.has(nameOf(right))),
  ]
  return rightsOf(RoleName, rightsTree(menus, merged))
}
