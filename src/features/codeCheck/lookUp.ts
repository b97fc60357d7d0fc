import { ref, shallowRef } from 'vue'
import { CodeState } from '@/records/trace'
import { toast } from '@/screen'
import { noToast, Post, ServerFailure } from '@/utils/servers/request'
import { type Finding, itemFinding, matchFinding, palletFinding, productFinding } from './finding'
import { type TracedCode, traceFinding } from './traceRecord'

/** Answers of the servers, each more complete than the one before. None if they know nothing. */
type Answers = AsyncGenerator<Finding, void>

/** Asks about a code, whose prefix tells what it belongs to. */
export function askAboutCode(Code: string): Answers {
  if (Code.startsWith('ps.')) return askAboutProduct(Code)
  if (Code.startsWith('is.')) return askAboutItem(Code)
  if (Code.startsWith('ls.')) return askAboutLineSideItem(Code)
  return askAboutPackage(Code)
}

async function* askAboutPackage(Code: string): Answers {
  const wanted = { Code, IncludeSub: 1, IncludeException: 1, includeTrasceLog: 1 } as const
  const info = await Post('/api/TraceCode/QueryCodeInfo', wanted, noToast)
  if (!info?.Code) {
    if (info?.StackCodes?.length) yield palletFinding(info.StackCodes)
    return
  }
  const traced = info as TracedCode
  yield traceFinding(traced)
  if (info.Code.Status !== CodeState.sold) return
  const bill = { BillNo: info.Code.RelatedBillNo }
  const sale = await Post('/api/bill/ProductSaleBillAndItems', bill, noToast)
  if (sale?.BillInfo) yield traceFinding(traced, sale.BillInfo)
}

async function* askAboutProduct(Code: string): Answers {
  const stock = await Post('/api/TraceCode/QueryProductStorageCode', { Code }, noToast)
  if (stock) yield productFinding(stock)
}

async function* askAboutItem(Code: string): Answers {
  const item = await Post('/api/TraceCode/QueryItemStorageCode', { Code }, noToast)
  if (item) yield itemFinding(item)
}

async function* askAboutLineSideItem(Code: string): Answers {
  const item = await Post('/api/TraceCode/QueryLineStorageCode', { Code }, noToast)
  if (item?.ItemName) yield itemFinding(item, '线边仓物料信息')
}

export async function* askAboutPallet(Stack: string): Answers {
  const codes = await Post('/api/TraceCode/QueryCodeItemsByStack', { Stack }, noToast)
  if (codes?.length) yield palletFinding(codes)
}

export async function* askForMatches(Codes: string[]): Answers {
  const codes = await Post('/api/TraceCode/MatchingQueryCodeInfo', { Codes }, noToast)
  if (codes?.length) yield matchFinding(codes)
}

/** Looks up codes. Only shows the answers to the latest question. */
export function useLookUp() {
  const finding = shallowRef<Finding>()
  const searching = ref(false)
  /** Why the latest question found nothing. */
  const refusal = ref('')
  let latest: Answers | undefined

  function clear() {
    latest = undefined
    finding.value = undefined
    refusal.value = ''
    searching.value = false
  }

  async function show(answers: Answers) {
    clear()
    latest = answers
    searching.value = true
    try {
      for await (const answer of answers) {
        if (answers !== latest) return
        finding.value = answer
      }
      if (answers === latest && !finding.value) refuse('没找到有效数据')
    } catch (failure) {
      if (!(failure instanceof ServerFailure)) throw failure
      if (answers === latest) refuse(failure.reason)
    } finally {
      if (answers === latest) searching.value = false
    }
  }

  function refuse(reason: string) {
    if (finding.value) toast.bad(reason)
    else refusal.value = reason
  }

  return { finding, searching, refusal, show, clear }
}
