/*
 * Holds the ids and records of the two organisations and the record of the company, which has the
 * same id as the first of them. Other modules use these ids to mark who owns a record, often with
 * the factory as the default.
 */
import type { Org, StoreInfo } from '../../src/records/account'
import { worldState } from '../world'

/**
 * Use this constant for the factory and not the `StoreID` of the company, which `group` replaces
 * with 3001 in its own world.
 */
export const factoryOrg = 2001
export const salesOrg = 2002

export const organisations = worldState('organisations', (): Org[] => [
  {
    StoreID: factoryOrg,
    OrgName: '禾溪谷食品清河生产基地',
    OrgType: '生产企业',
    OrgSaleAreas: '',
    OrgManager: '沈清和',
    OrgContact: '13900000000',
    OrgAddress: '清河县工业园区迎宾路18号',
    Remark: '',
  },
  {
    StoreID: salesOrg,
    OrgName: '禾溪谷食品南湖配货中心',
    OrgType: '配货中心',
    OrgSaleAreas: '湖北省,湖南省',
    OrgManager: '欧阳慧敏',
    OrgContact: '13900055433',
    OrgAddress: '南湖区物流大道66号',
    Remark: '负责华中地区的仓储和配送',
  },
])

/** The company, which is also its own first organisation. */
export const company = worldState(
  'company',
  (): Omit<StoreInfo, 'TerminalServer'> => ({
    StoreID: factoryOrg,
    StoreName: '禾溪谷食品有限公司',
    StoreNum: 'HXG001',
    StoreModel: '食品',
    RegNum: '91000000MA00000X0X',
    StoreManager: '沈清和',
    StoreContact: '13900000000',
    StoreAddress: '清河县工业园区迎宾路18号',
    BizLicenseImgUrl: '',
    CreateTime: '2023-03-01 09:00:00',
    AttrInfo: {
      LogoUrl: '',
      ProductionLicence: '',
      ProductionLicenceNo: 'SC00000000000000',
      H5MallUrl: '',
      SiteUrl: '',
      CompanyHonor: '',
      WxFlowImg: '',
      CompanyVideo: '',
      CompanyDesc: '禾溪谷用本地五谷、果蔬和牛奶制作烘焙、饮品和熟食，从原料到货架全程可追溯。',
    },
  }),
)
