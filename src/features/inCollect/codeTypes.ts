import type { CodeType } from '@/records/device'

export const codeTypeDescriptions: Record<CodeType, string> = {
  单标签码:
    '相互没有关联的单独标签数码，需逐个采集，完成提交后可创建大小包装关联。视不同类型可支持产品和级别灵活验证。',
  套标签码:
    '已有内置级别关联关系的套标码，分包含和未包含产品信息两种，采集只需扫码最大包装码即可快速入库',
  自定义码: '兼容非本平台外部码扫入的一种类型，请在指导下选择，如果不清楚请不要选择此类型。',
}
