import type { Nothing, Operation, PagedOperation, Whole } from './operations'

/** The signed-in company. */
export interface StoreInfo {
  StoreID: number
  StoreName: string
  StoreNum: string
  StoreModel: string
  RegNum: string
  StoreManager: string
  StoreContact: string
  StoreAddress: string
  BizLicenseImgUrl: string
  CreateTime: string
  TerminalServer: string
  AttrInfo: AttrInfo
}

/** The company's profile for people who scan its products. Several files in a field are comma-separated. */
export interface AttrInfo {
  LogoUrl: string
  ProductionLicence: string
  ProductionLicenceNo: string
  H5MallUrl: string
  SiteUrl: string
  CompanyHonor: string
  WxFlowImg: string
  CompanyVideo: string
  CompanyDesc: string
}

/** The signed-in staff member. */
export interface AccountInfo {
  StoreID: number
  StoreStaffID: number
  StaffID: number
  StaffName: string
  PhoneNum: string
  GroupNames: string
  RoleNames: string
  IsSuper: 0 | 1
  IsGod: 0 | 1
  OrgIDs: number[]
  /** The organisation that the account works in. May be null if the company has none. */
  CurrentStoreID: number | null
  /** Name of the organisation chosen on this device. Not sent by the server. */
  CurrentOrgName?: string
}

export interface Org {
  StoreID: number
  OrgName: string
  OrgType: '生产企业' | '配货中心'
  /** Comma-separated names of provinces. Only distribution centres have them. */
  OrgSaleAreas: string
  OrgManager: string
  OrgContact: string
  OrgAddress: string
  Remark: string
}

export interface SubMenu {
  MenuName: string
  Icon: string
  WebUrl: string
  Actions: string[]
  Models: unknown[]
  Group: string
  OrderIndex: number
  BannerSubMenus: SubMenu[]
  GroupBannerSubMenus: unknown
  PMenuName: string
  Platform: string
}

export interface Menu {
  MenuName: string
  Platform: string
  BannerSubMenus?: SubMenu[]
  GroupBannerSubMenus?: unknown
}

/** A company setting. "1" means on. */
interface StoreSetting {
  SKey: string
  SValue: string
  /** Display name. */
  Title?: string
}

export interface AccountOperations {
  '/api/StoreAccount/login': Operation<
    { AccountName: string; AccountPwd: string; DeviceID: string; DeviceName: string },
    { Token: string; TSHost: string }
  >
  '/api/store/StoreAndAccountInfo': Operation<
    { DeviceBrand: string; DeviceModel: string },
    { StoreInfo: StoreInfo; AccountInfo: AccountInfo }
  >
  '/api/store/StoreInfo': Operation<Nothing, StoreInfo>
  '/api/Store/ModifyStoreInfo': Operation<Whole<StoreInfo>, unknown>
  '/api/store/ModifyStoreAttrInfo': Operation<Whole<AttrInfo>, unknown>
  '/api/store/StoreSettingByKey': Operation<{ SKey: string }, StoreSetting | null>
  '/api/store/StoreSettingByKeys': Operation<{ SKeys: string }, StoreSetting[]>
  /** Returns the settings as one object, from key to value. */
  '/api/Store/StoreSettingObjByKeys': Operation<{ SKeys: string }, Record<string, string>>
  '/api/store/QueryStoreOrgs': PagedOperation<Org>
  '/api/Store/SwitchAccountCurrentStore': Operation<{ OrgID: number; DeviceID: string }, unknown>
  '/api/store/StaffMenuActions': Operation<Nothing, Menu[]>
  '/api/store/SubmitStoreCollectDeviceInfo': Operation<
    {
      DeviceID: string
      Remark: string
      DeviceOS: string
      DeviceOSVersion: string
      CID: string
      DeviceType: string
    },
    unknown
  >
}
