import type { Fact } from '@/components/Facts.vue'
import {
  type CodeInfo,
  type CodeRecord,
  CodeState,
  codeStateTexts,
  type SaleBillInfo,
  type TracedBatch,
} from '@/records/trace'
import { toast } from '@/screen'
import { ToPackageName } from '@/utils/amounts/packageNames'
import { ToUrl } from '@/utils/navigation'
import { CodeLevel } from '@/utils/QLib/codes'
import { shownCount } from '@/utils/QLib/numbers'
import { fromJson, ShowDate, withBrand } from '@/utils/QLib/text'
import { type Answer, codeEntries, type Finding, openCode, type Section } from './finding'

const NOT_RECORDED = '--未记录--'

export type TracedCode = CodeInfo & { Code: CodeRecord }

/** Returns all that is known about a trace code. If it was sold, `sale` may follow later. */
export function traceFinding(info: TracedCode, sale?: SaleBillInfo): Finding {
  const { Code, Product, Produce } = info
  const sections: (Section | null | undefined)[] = [
    {
      title: '追溯数码信息',
      facts: {
        追溯数码: Code.Code,
        包装级别: CodeLevel(Code.Code) > 0 && `${CodeLevel(Code.Code)}级`,
        上级数码: Code.PCode
          ? { text: Code.PCode, open: () => openCode(Code.PCode) }
          : '--- 无 ---',
        托盘码: Code.Stack && { text: Code.Stack, open: () => openCode(Code.Stack, 1) },
        变更时间: Code.CreateTime,
        查验次数: Code.TraceCount,
        归属库房: info.WarehouseName,
      },
    },
    Product && {
      title: '产品基本信息',
      facts: {
        产品名称: Product.Name,
        产品品牌: Product.Brand,
        保质时长: `${Product.Expire}${Product.ExpireUnit === '月' ? '个月' : '天'}`,
      },
      pictures: Product.DocUrls,
    },
    Produce && { title: '批次生产信息', facts: batchFacts(Produce) },
    sale && {
      title: '销售出库信息',
      facts: {
        销售单号: sale.BillNo,
        销售客户: sale.Saler,
        销售日期: ShowDate(sale.BillTime),
        登记职工: sale.Creater,
        登记时间: sale.RecordTime,
        单据状态: sale.BillStatus === 2 ? '正常' : sale.BillStatus,
      },
    },
    { title: '子码列表', entries: codeEntries(info.SubCodes ?? []) },
    {
      title: '内部流转动态',
      entries: info.BillCodes?.map(({ BillType, BillNo, CreateTime }) => ({
        title: `[${BillType}] ${BillNo}`,
        text: CreateTime,
        open: () => openBill(BillType, BillNo),
      })),
    },
    logSection('常规异常记录', info.NomalExceptions, (entry) => [
      entry.LogTime,
      entry.UnusualType,
      entry.UnusualReason,
    ]),
    logSection('销售严重异常记录', info.SaleExceptions, (entry) => [
      entry.LogTime,
      entry.Msg,
      `原始销售单：${entry.SaleBillNo}`,
    ]),
    logSection('客户销售常规异常', info.CustomerNomalExceptions, (entry) => [
      entry.LogTime,
      `【${entry.Dealer}】`,
      `[${entry.BillNo}]${entry.Content}`,
    ]),
    logSection('客户销售严重异常', info.CustomerSaleExceptions, (entry) => [
      entry.LogTime,
      `【${entry.Dealer}】 -->【${entry.ToCustomer}】`,
      `[${entry.Type}]${entry.Content}`,
    ]),
    logSection('H5查验记录', info.TrasceLogs, (entry) => [
      entry.TraceTime,
      entry.Province + entry.City + entry.District,
      entry.Address,
    ]),
    Produce && { title: '查看更多', entries: furtherPages(Code, Produce.ProducePlanID) },
  ]
  return { answer: answer(info, sale), sections: sections.filter(isKnown) }
}

const isKnown = (section?: Section | null): section is Section =>
  !!section && (!!section.facts || !!section.entries?.length)

const isSold = ({ Status }: CodeRecord) => Status === CodeState.sold

const tones: Record<number, Answer['tone']> = { 1: 'good', [CodeState.sold]: 'warn' }

function answer({ Code, Product, WarehouseName }: TracedCode, sale?: SaleBillInfo): Answer {
  const [place, since] = isSold(Code)
    ? [sale?.Saler, sale?.BillTime]
    : [WarehouseName, Code.CreateTime]
  return {
    state: codeStateTexts[Code.Status] ?? '',
    tone: Code.Status < 0 ? 'bad' : tones[Code.Status],
    place: place ?? '',
    date: ShowDate(since),
    goods: Product ? withBrand(Product.Brand, Product.Name, '【】') : '',
    code: Code.Code,
  }
}

function batchFacts(batch: TracedBatch): Record<string, Fact> {
  const known = {
    生产批次: batch.BatchNo,
    生产日期: ShowDate(batch.StartTime),
    批次规格: ToPackageName(batch.ProductPackageName),
    批次产出: `${shownCount(batch.PlanRealOutPut)}${batch.PackageUnit}`,
    生产车间: batch.FactoryName || NOT_RECORDED,
    生产产线: batch.PipelineName || NOT_RECORDED,
    批次存储: batch.Warehouse,
    生产备注: batch.Remark,
  }
  // Show the other notes last, without letting them replace known facts.
  return { ...known, ...notes(batch), ...known }
}

/** Returns the notes on a batch. The text may also hold other data. */
const notes = ({ ProductInfo }: TracedBatch) =>
  ProductInfo?.includes('ProductID') ? {} : fromJson<Record<string, string>>(ProductInfo, {})

/** A section with dated records. */
function logSection<Row>(
  title: string,
  rows: Row[] = [],
  read: (row: Row) => [time: string, side: string, text: string],
): Section {
  const entries = rows.map(read).map(([time, side, text], i) => ({
    title: `${i + 1}.${time}`,
    side,
    text,
  }))
  return { title: `${title}：${rows.length}`, entries }
}

const billPages: Record<string, [path: string, pageName?: string]> = {
  调拨: ['/pages/Product/ProductTransferRecord'],
  报损: ['/pages/Product/ProductBrokenRecord'],
  退货: ['/pages/Sale/RevokeInBillDetails', '退货入库单详情'],
}

function openBill(BillType: string, BillNo: string) {
  const [path, pageName] = billPages[BillType] ?? []
  return path ? ToUrl(path, { BillNo }, pageName) : toast.bad('暂不支持查看详情')
}

function furtherPages(code: CodeRecord, PlanID: string) {
  const { Code, RelatedBillNo: BillNo } = code
  const sales = () => ToUrl('/pages/Collect/ScanCodeSaleInfo', { Code, BillNo })
  return [
    { title: '原料追溯', open: () => ToUrl('/pages/Collect/ProductMaterialTrace', { PlanID }) },
    ...(isSold(code) ? [{ title: '销售追溯', open: sales }] : []),
    { title: '同批销售清单', open: () => ToUrl('/pages/Collect/BatchSaleBills', { PlanID }) },
  ]
}
