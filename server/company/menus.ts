/*
 * Keeps one table of the app's menus and derives from it the full menu tree, the initial
 * permissions of a role and the menus that a member sees. `firstRights` turns the roles of each
 * group into permission rows, which `rights` holds by role id. `menusOf` doesn't look at the roles
 * in the table: it filters the full tree by those rows, so editing the rows changes what members
 * see. Rows refer to areas and entries by name, which makes these names keys.
 */
import type { Menu, SubMenu } from '../../src/records/account'
import type { RoleMenuAction } from '../../src/records/people'
import { type World, worldState } from '../world'
import type { Member } from './staff'
import { roles, SUPER } from './teams'

/** Icons have the names of Remix Icon, and a few older ones that `MenuIcon` knows. */
type Entry = [name: string, icon: string, page: string, ...actions: string[]]
/**
 * Roles that the table can name. `管理` and `SUPER` are missing because the code treats them
 * separately: `firstRights` gives `管理` every group, and `menusOf` doesn't consult the permission
 * rows for `SUPER`.
 */
type Role = '财务' | '仓管' | '采购' | '生产' | '销售' | '质检'

/**
 * The unit in which initial permissions are given: a role gets all entries of a group with all
 * their actions, or none of them. Entries for different roles therefore need separate groups,
 * which is why `销售订货` occurs twice, once for `销售` alone and once for `销售` and `财务`.
 */
interface Group {
  /**
   * Copied to the `Group` of each entry. Two groups with the same name in an area can't be told
   * apart in the resulting menus.
   */
  name: string
  /** The roles that see the group; all roles by default. */
  roles?: Role[]
  /**
   * Entry names have to be unique within the whole area, not just the group, because a permission
   * row stores the area and the entry but no group.
   */
  entries: Entry[]
}

interface Area {
  /**
   * Becomes the `MenuName` of the menu and of its permission rows, so it must differ between
   * areas. It keeps apart entries with equal names, such as `产品报损` in `入出采集` and in `产品及库存`.
   */
  name: string
  /**
   * Goes into the icon class of each entry, for example as `text-blue`, and not into the menu
   * itself.
   */
  colour: string
  groups: Group[]
}

/**
 * Areas, groups and entries keep this order in the returned menus, as `OrderIndex` is 0 for each
 * entry. Texts after the page are actions that can be granted in addition to `显示`, which is
 * implied and must not be listed. A path under `/pages/` also has to be a key of `pages`, or the
 * test of the menus fails.
 */
const areas: Area[] = [
  {
    name: '入出采集',
    colour: 'blue',
    groups: [
      {
        name: '生产入库',
        roles: ['生产', '仓管'],
        entries: [
          ['生产采集', 'saomaruku', '/pages/Collect/InCollect'],
          ['同步采集任务', 'download-cloud-2-line', '/pages/Collect/SyncInCollectTask'],
        ],
      },
      {
        name: '销售出库',
        roles: ['仓管', '销售'],
        entries: [['销售采集', 'saomachuku', '/pages/Collect/OutCollect']],
      },
      {
        name: '退货调货',
        roles: ['仓管', '销售'],
        entries: [
          ['退货采集', 'arrow-go-back-line', '/pages/Collect/ProductRevokeInCollect'],
          ['混扫批量退', 'inbox-archive-line', '/pages/Collect/DoMixScanReturnIn'],
          ['混扫批量调货', 'exchange-line', '/pages/Collect/DoScanMixCodes2Transfer'],
        ],
      },
      {
        name: '数码维护',
        roles: ['生产', '仓管'],
        entries: [
          ['产品报损', 'delete-bin-line', '/pages/Collect/CollectProductBreakage'],
          ['产品替换', 'repeat-line', '/pages/Collect/CollectProductReplace'],
          ['包装替换', 'refresh-line', '/pages/Collect/CollectPackageReplace'],
        ],
      },
      {
        name: '查询配置',
        entries: [
          ['溯源查询', 'suyuan', '/pages/Collect/CodeCheck'],
          ['采集配置', 'settings-3-line', '/pages/Collect/CollectConfig'],
        ],
      },
    ],
  },
  {
    name: '生产信息',
    colour: 'orange',
    groups: [
      {
        name: '生产任务',
        roles: ['生产'],
        entries: [
          ['创建生产任务', 'jihua', '/pages/Produce/CreatePlan'],
          ['生产任务列表', 'list-check-2', '/pages/Produce/Plans'],
        ],
      },
      {
        name: '生产记录',
        roles: ['生产', '仓管', '质检'],
        entries: [
          ['生产进度', 'touliao', '/pages/Produce/PlanInfo'],
          ['生产质检', 'shield-check-line', '/pages/Produce/PlanCheck'],
          ['生产留样', 'test-tube-line', '/pages/Produce/PlanReserve'],
          ['产出清单', 'file-list-3-line', '/pages/Produce/PlanOuts'],
        ],
      },
    ],
  },
  {
    name: '销售信息',
    colour: 'green',
    groups: [
      {
        name: '销售订货',
        roles: ['销售'],
        entries: [['登记订货单', 'xinzengcaigoujiludan', '/pages/Sale/CreateDemandBill']],
      },
      {
        name: '销售订货',
        roles: ['销售', '财务'],
        entries: [
          ['销售订货单', 'file-list-line', '/pages/Sale/DemandBills', '结单', '作废', '审核'],
          ['订货项目清单', 'list-unordered', '/pages/Sale/DemandItems'],
        ],
      },
      {
        name: '销售发货',
        roles: ['销售', '仓管', '财务'],
        entries: [
          ['登记发货单', 'truck-line', '/pages/Sale/CreateSaleBill'],
          ['销售发货单', 'bill-line', '/pages/Sale/SaleBills', '作废', '编辑'],
          ['创建采集任务', 'qr-scan-2-line', '/pages/Sale/CreateCollectSaleBill'],
          ['发货项目流水', 'list-ordered', '/pages/Sale/SaleItems'],
          ['销售出库清单', 'inbox-unarchive-line', '/pages/Sale/SaleOutItems'],
          ['承运人信息', 'steering-2-line', '/pages/Sale/SaleBillDevicer'],
        ],
      },
      {
        name: '销售退货',
        roles: ['销售', '仓管', '财务'],
        entries: [
          ['退货申请单', 'reply-line', '/pages/Sale/RevokeApplyBills', '作废'],
          ['退货入库单', 'inbox-archive-line', '/pages/Sale/RevokeInBills'],
          ['退货项目流水', 'list-check', '/pages/Sale/RevokeInStorageItems'],
          ['产品召回', 'alarm-warning-line', '/pages/Sale/SaleCallBack'],
        ],
      },
      {
        name: '结算',
        roles: ['财务', '销售'],
        entries: [
          ['销售结算单', 'money-cny-circle-line', '/pages/Sale/SaleBillCross'],
          ['退货结算单', 'refund-2-line', '/pages/Sale/RevokeSettlementBill'],
        ],
      },
      {
        name: '客户',
        roles: ['销售', '财务'],
        entries: [
          ['客户管理', 'jingxiaoshang', '/pages/Customer/Index', '编辑', '审核'],
          ['客户列表', 'contacts-book-line', '/pages/Sale/Customer'],
        ],
      },
    ],
  },
  {
    name: '供应链',
    colour: 'brown',
    groups: [
      {
        name: '采购',
        roles: ['采购', '仓管', '财务'],
        entries: [
          ['申请采购', 'mail-add-line', '/pages/Supply/StorageDemand', '结单', '作废', '审核'],
          ['执行采购', 'mail-check-line', '/pages/Supply/CreatePurchasebill'],
          ['采购单列表', 'file-list-2-line', '/pages/Supply/Purchasebills'],
          ['采购单验收', 'checkbox-circle-line', '/pages/Supply/PurchasebillCheck'],
          ['采购单销账', 'money-cny-box-line', '/pages/Supply/PurchasebillCross'],
        ],
      },
      {
        name: '基础资料',
        roles: ['采购', '仓管'],
        entries: [
          ['物料管理', 'wuliao', '/pages/Supply/StorageItem'],
          ['供应商管理', 'store-2-line', '/pages/Supply/Supplier'],
        ],
      },
      {
        name: '物料库存',
        roles: ['采购', '仓管', '生产'],
        entries: [
          ['库存详情', 'archive-line', '/pages/Storage/StorageInfo'],
          ['库存日志', 'history-line', '/pages/Storage/StorageLog'],
          ['库存盘点', 'clipboard-line', '/pages/Storage/StorageCheck'],
          ['库存报损', 'delete-bin-5-line', '/pages/Storage/StorageBroken'],
          ['库存调拨', 'arrow-left-right-line', '/pages/Storage/StorageTransfer'],
          ['库存领料', 'hand-coin-line', '/pages/Storage/StoragePicking'],
          ['线边仓扫码领料', 'barcode-line', '/pages/Storage/CreateCustomStorageScanPickingBill'],
        ],
      },
    ],
  },
  {
    name: '产品及库存',
    colour: 'blue',
    groups: [
      {
        name: '产品资料',
        roles: ['生产', '仓管', '销售', '质检'],
        entries: [
          ['产品信息', 'chanpin', '/pages/Product/Products'],
          ['生产工艺', 'flask-line', '/pages/Product/Workmanship'],
          ['产品规格码', 'barcode-box-line', '/pages/Product/StandardCode'],
          ['登记证号', 'medal-line', '/pages/Product/StoreCertificate'],
          ['委托单位', 'building-4-line', '/pages/Product/DelegationCompanys'],
        ],
      },
      {
        name: '产品库存',
        roles: ['仓管', '销售', '生产'],
        entries: [
          ['产品库存', 'stack-line', '/pages/Product/ProductStorage'],
          ['库存日志', 'history-line', '/pages/Product/ProductStorageLog'],
        ],
      },
      {
        name: '库存作业',
        roles: ['仓管'],
        entries: [
          ['产品盘点', 'clipboard-line', '/pages/Product/ProductStorageCheck'],
          ['产品报损', 'delete-bin-line', '/pages/Product/ProductStorageBroken'],
          ['产品调拨', 'arrow-left-right-line', '/pages/Product/ProductStorageTransfer'],
          ['产品调拨申请', 'send-plane-line', '/pages/Product/ProductStorageTransferApply'],
          ['产品领料', 'hand-coin-line', '/pages/Product/ProductStoragePicking'],
          ['产品销毁记录', 'fire-line', '/pages/Product/ProductStorageDestroy'],
        ],
      },
    ],
  },
  {
    name: '溯码管理',
    colour: 'green',
    groups: [
      {
        name: '数码申领',
        roles: ['生产'],
        entries: [
          ['申码记录', 'qr-code-line', '/pages/TraceCode/Batchs'],
          ['自助申码', 'add-box-line', '/pages/TraceCode/CreateTraceCode'],
        ],
      },
      {
        name: '数码查询',
        roles: ['生产', '仓管', '销售', '质检'],
        entries: [
          ['数据寻迹查询', 'suyuan1', '/pages/TraceCode/TraceCodeDetail'],
          ['查验记录', 'fact_check', '/pages/TraceCode/CheckLogs'],
          ['异常码记录', 'emotion-normal-line', '/pages/TraceCode/UnusualLogs'],
        ],
      },
    ],
  },
  {
    name: '统计报表',
    colour: 'orange',
    groups: [
      {
        name: '原配料出入报表',
        roles: ['财务', '仓管', '采购', '生产', '质检'],
        entries: [
          ['原辅验收记录', 'checkbox-multiple-line', '/pages/Report/AcceptanceLog'],
          ['原料出库记录', 'logout-box-r-line', '/pages/Report/ProducePlanPickingLog'],
          ['消杀剂使用记录', 'drop-line', '/pages/Report/CleaningUseLog'],
        ],
      },
      {
        name: '产品出入报表',
        roles: ['财务', '仓管', '销售'],
        entries: [
          ['产品出库记录', 'inbox-unarchive-line', '/pages/Report/ProductStorageDateSaleLogs'],
          ['产品销售记录', 'line-chart-line', '/pages/Report/ProductStorageDestroyLog'],
          ['运输交付记录', 'truck-line', '/pages/Report/SaleTransportBills'],
        ],
      },
      {
        name: '生产卫生',
        roles: ['生产', '质检'],
        entries: [
          ['包装记录', 'box-3-line', '/pages/Report/PackageLog'],
          ['温湿度监测记录', 'temp-cold-line', '/pages/Report/TAndHLog'],
          ['微生物监测记录', 'microscope-line', '/pages/Report/MicrobialDetectionLog'],
          ['设备维保记录', 'tools-line', '/pages/Report/MaintenanceLog'],
          ['卫生巡检记录', 'search-eye-line', '/pages/Report/SanitationCheckLog'],
          ['清洁消毒记录', 'brush-line', '/pages/Report/CleaningLog'],
          ['鼠蝇虫害检查', 'bug-line', '/pages/Report/BugCheckLog'],
          ['废弃物处置记录', 'recycle-line', '/pages/Report/WasteDisposalLog'],
        ],
      },
      {
        name: '食品安全',
        roles: ['生产', '仓管', '质检'],
        entries: [
          ['不合格产品处置', 'error-warning-line', '/pages/Report/SubstandardFoodDisposalLog'],
          ['客户投诉记录', 'customer-service-2-line', '/pages/Report/ComplaintLog'],
          ['产品安全自查', 'shield-star-line', '/pages/Report/FoodSelfCheckLog'],
          ['应急演练记录', 'first-aid-kit-line', '/pages/Report/EmergencyDrillLog'],
        ],
      },
      {
        name: '职工档案',
        roles: ['生产'],
        entries: [
          ['职工健康档案', 'heart-pulse-line', '/pages/Report/StaffHealthDoc'],
          ['职工培训计划', 'calendar-todo-line', '/pages/Report/StaffTrainingPlan'],
          ['职工培训记录', 'book-open-line', '/pages/Report/StaffTrainingLog'],
          ['职工考核记录', 'award-line', '/pages/Report/StaffExamineLog'],
        ],
      },
    ],
  },
  {
    name: '企业资料',
    colour: 'brown',
    groups: [
      {
        name: '基础信息',
        entries: [['企业信息', 'building-line', '/pages/Company/CompanyInfo']],
      },
      {
        name: '人员权限',
        roles: [],
        entries: [
          ['员工信息', 'team-line', '/pages/Company/Staffs'],
          ['角色信息', 'user-settings-line', '/pages/Company/Roles'],
          ['班组信息', 'group-line', '/pages/Company/Groups'],
        ],
      },
      {
        name: '场地设备',
        roles: ['生产', '仓管'],
        entries: [
          ['库房管理', 'home-gear-line', '/pages/Company/Warehouse'],
          ['车间信息', 'community-line', '/pages/Company/Factory'],
          ['产线信息', 'node-tree', '/pages/Company/Pipeline'],
          ['其它设备资产', 'tools-line', '/pages/Company/Equipment'],
          ['采集设备', 'device-line', '/pages/Company/Devices'],
          ['设备账号', 'user-2-line', '/pages/Company/DeviceAccounts'],
        ],
      },
      {
        name: '资金账户',
        roles: ['财务'],
        entries: [
          ['资金账户配置', 'bank-card-line', '/pages/Company/StoreAccounts'],
          ['资金账户流水', 'exchange-cny-line', '/pages/Company/StoreAccountLogs'],
        ],
      },
      {
        name: '平台',
        roles: [],
        entries: [
          ['平台后台任务', 'cpu-line', '/pages/Company/BackgroundTask'],
          ['平台操作记录', 'file-history-line', '/pages/Company/PlatformLog'],
        ],
      },
    ],
  },
  {
    name: '使用手册',
    colour: 'green',
    groups: [
      {
        name: 'Default',
        entries: [
          ['平台操作手册', 'book-read-line', '/stand-in/manual'],
          ['平台视频教程', 'video-line', '/stand-in/videos'],
        ],
      },
    ],
  },
]

/** Returns all menus of the app, with every entry and action that can be granted. */
export const allMenus = (origin: string): Menu[] =>
  areas.map(({ name, colour, groups }) => ({
    MenuName: name,
    Platform: 'APP',
    BannerSubMenus: groups.flatMap((group) =>
      group.entries.map((entry) => subMenu(entry, group.name, colour, origin)),
    ),
    GroupBannerSubMenus: {},
  }))

/** Returns the initial permissions of a role. */
function firstRights(RoleName: string): RoleMenuAction[] {
  // Without a third argument the row grants `显示`, which decides whether the entry appears at all.
  // A row whose `SubMenu` is null stands for the area as a whole.
  const right = (MenuName: string, SubMenu: string | null, Action = '显示'): RoleMenuAction => ({
    RoleName,
    MenuName,
    SubMenu,
    Action,
    Platform: 'APP',
  })
  // For `质检` in the area `生产信息`, the group `生产任务` is dropped and `生产记录` leaves four entries
  // without further actions. That makes five rows: one for the area and one for each entry.
  return areas.flatMap((area) => {
    // A missing list admits every role, even one that `Role` doesn't name. An empty list is
    // different: `some` finds nothing in it, so groups such as `人员权限` start with `管理` alone.
    const entries = area.groups
      .filter(
        ({ roles }) => RoleName === '管理' || !roles || roles.some((name) => name === RoleName),
      )
      .flatMap((group) => group.entries)
    // Without this, a role would get a row for an area in which it has no entry.
    if (entries.length === 0) return []
    // The two gaps skip the icon and the page, so that the rest holds just the actions. `销售订货单`
    // gives four rows: `显示`, `结单`, `作废` and `审核`.
    const rights = entries.flatMap(([entry, , , ...actions]) => [
      right(area.name, entry),
      ...actions.map((action) => right(area.name, entry, action)),
    ])
    // `menusOf` gets nothing from the row of the area, since its null never equals the name of an
    // entry. There an area is kept if at least one of its entries is granted.
    return [right(area.name, null), ...rights]
  })
}

/** Permissions by role id, so that a role keeps them when it is renamed. */
export const rights = worldState('rights', (world) =>
  Object.fromEntries(roles.list(world).map(({ id, name }) => [id, firstRights(name)])),
)

/** Returns the menus that a member's roles grant in total. */
export function menusOf(member: Member, world: World, origin: string): Menu[] {
  // The id of a role leads to its permission rows, while its name matters only for the comparison
  // with `SUPER`.
  const own = roles.of(member, world)
  // Comes before any look at the permission rows, so changing them can't take menus away from a
  // member with this role.
  if (own.some(({ name }) => name === SUPER)) return allMenus(origin)
  // The rows of all roles are pooled: a grant from one role is enough, and no role can withdraw
  // what another gives. A role without rows under its id adds nothing, and a member without roles
  // ends up with no menus.
  const granted = own.flatMap(({ id }) => rights(world)[id] ?? [])
  // Menu, entry and action must all match in the same row. Callers leave out the action to ask
  // whether the entry appears, and pass it to ask whether that action stays available.
  const grants = (menu: string, entry: string, action = '显示') =>
    granted.some((row) => row.MenuName === menu && row.SubMenu === entry && row.Action === action)
  // Filters a tree that is built anew for this call, so nothing here changes the table or the
  // menus of another member. `flatMap` allows an area to disappear by returning an empty list.
  return allMenus(origin).flatMap((menu) => {
    // `显示` decides first. If a member has `审核` for `客户管理` but not `显示`, the entry is dropped and
    // `审核` goes with it.
    const entries = menu.BannerSubMenus?.filter((entry) => grants(menu.MenuName, entry.MenuName))
    // Covers both a menu without a list of entries and one where none was granted, so a member
    // doesn't get an empty menu.
    if (!entries?.length) return []
    // Initially a role has all actions of the entries it sees, so this removes something only once
    // the rows differ from those of `firstRights`.
    const BannerSubMenus = entries.map((entry) => ({
      ...entry,
      Actions: entry.Actions.filter((action) => grants(menu.MenuName, entry.MenuName, action)),
    }))
    return { ...menu, BannerSubMenus }
  })
}

/**
 * `BannerSubMenus` is a flat list with no level for groups, so each entry has to carry the name of
 * its group, and the colour of its area comes in the same way.
 */
function subMenu(
  [MenuName, icon, page, ...Actions]: Entry,
  Group: string,
  colour: string,
  origin: string,
): SubMenu {
  // Pages of the app keep their path, while others, such as those of `使用手册`, get the origin in
  // front. As these paths begin with a slash, the origin must not end with one. The icon
  // `team-line` in a brown area becomes `icon-team-line text-brown`.
  return {
    MenuName,
    Icon: `icon-${icon} text-${colour}`,
    WebUrl: page.startsWith('/pages/') ? page : origin + page,
    Actions,
    Models: [],
    Group,
    OrderIndex: 0,
    BannerSubMenus: [],
    GroupBannerSubMenus: {},
    PMenuName: '',
    Platform: 'APP',
  }
}
