/*
 * Supplies the initial standard codes, pesticide certificates and companies that production is
 * delegated to. Each list is a separate state of a world with fixed data, and none is derived from
 * another.
 */
import type { DelegationCompany, StandardCode, StoreCertificate } from '../../src/records/catalogue'
import { worldState } from '../world'

/**
 * The code also makes the id, `S101` for `101`, so two rows must not share a code.
 */
export const standardCodes = worldState('standardCodes', () =>
  [
    ['101', '100毫升瓶装', '通用规格'],
    ['102', '500毫升瓶装', ''],
    ['205', '1千克袋装', '仅限大田作物包装'],
  ].map(
    ([StandardCode, StandardName, StandardDesc]): StandardCode => ({
      ID: `S${StandardCode}`,
      StandardCode,
      StandardName,
      StandardDesc,
    }),
  ),
)

/**
 * `NumLast6` and `RegType` repeat parts of `Num` and have to change with it: `PD00000101` goes
 * with `000101` and `PD`.
 */
export const certificates = worldState('certificates', (): StoreCertificate[] => [
  {
    ID: 801,
    Num: 'PD00000101',
    Name: '苦参碱',
    NumLast6: '000101',
    Holder: '禾溪谷食品有限公司',
    PotionType: 'AS-水剂',
    TotalContent: '0.5%',
    RegType: 'PD',
    Toxicity: '低毒',
    ExpireSTime: '2023-05-12 00:00:00',
    ExpireETime: '2028-05-11 00:00:00',
    Remark: '',
  },
  {
    ID: 802,
    Num: 'WP00000202',
    Name: '除虫菊素',
    NumLast6: '000202',
    Holder: '禾溪谷食品有限公司',
    PotionType: 'EW-水乳剂',
    TotalContent: '1.5%',
    RegType: 'WP',
    Toxicity: '微毒',
    ExpireSTime: '2024-01-01 00:00:00',
    ExpireETime: '2028-12-31 00:00:00',
    Remark: '仓库防虫用',
  },
])

export const delegationCompanies = worldState('delegationCompanies', (): DelegationCompany[] => [
  {
    ID: 851,
    CompanyName: '清河生物制剂有限公司',
    ProductionLicenceNo: '农药生许(00)0001',
    ExpireDate: '2029-03-31 00:00:00',
    Remark: '委托加工水剂',
  },
  {
    ID: 852,
    CompanyName: '南湖绿色植保与生物防治制剂联合生产及分装服务（集团）有限责任公司第二分厂',
    ProductionLicenceNo: '农药生许(00)0002',
    ExpireDate: '2028-08-15 00:00:00',
    Remark: '',
  },
])
