import { CodeState } from '../../src/records/trace'
import { now } from '../clock'
import type { LedgerEntry } from '../company/goods'
import { type Handlers, Refusal } from '../handlers'
import { contentsOf, ledger, stockLineOf } from '../scans/ledger'
import { takeIn } from '../stock'
import { stockedCode, writeOffCodes } from '../stock/scanned'
import type { World } from '../world'
import { codeState, printedCode } from './printed'

/** Throws if a code is in use or disabled. Codes of other makers are accepted, as when goods are produced. */
function refuseUsed(world: World, Code: string) {
  if (codeState(world, Code) !== CodeState.unused)
    throw new Refusal(-1, `替换码 ${Code} 不是未使用的追溯码`)
}

/** Discards the codes printed for the contents of a new label, as the package has its own. */
function discardInside(world: World, label: string, replaced: LedgerEntry) {
  for (const code of printedCode(world, label)?.inside ?? []) {
    if (ledger(world)[code]) continue
    const Level = printedCode(world, code)?.Level ?? 0
    ledger(world)[code] = { ...replaced, Level }
    discardInside(world, code, replaced)
  }
}

export const corrections: Handlers = {
  '/api/TraceCode/ProductReplace': ({ OldCode, NewCode }, context) => {
    const { world, member } = context
    const old = { ...stockedCode(context, OldCode) }
    if (old.Level !== 1) throw new Refusal(-1, '仅支持最小级别包装')
    refuseUsed(world, NewCode)
    const { BillNo } = writeOffCodes(context, [OldCode])
    const cause = { Desc: '报损替换入库', BillNo, Loger: member.StaffName }
    takeIn(world, [{ line: stockLineOf(world, old), count: 1 }], cause)
    ledger(world)[OldCode].PCode = ''
    ledger(world)[NewCode] = { ...old, Time: now() }
    return null
  },
  '/api/TraceCode/PacakgeReplace': ({ OldCode, NewCode }, context) => {
    const { world } = context
    const codes = ledger(world)
    const old = stockedCode(context, OldCode)
    refuseUsed(world, NewCode)
    for (const code of contentsOf(world, OldCode)) codes[code].PCode = NewCode
    codes[NewCode] = { ...old, Time: now() }
    Object.assign(old, { Status: CodeState.broken, PCode: '', Stack: '', Time: now() })
    discardInside(world, NewCode, old)
    return null
  },
  '/api/Bill/CreateProductStorageBreakageBillFromCodes': ({ Codes }, context) =>
    writeOffCodes(context, Codes),
}
