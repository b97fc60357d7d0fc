import { computed, type Ref, ref, shallowRef } from 'vue'
import { useCorrections } from '@/features/scanning/corrections'
import {
  codeRefusal,
  type Refusal,
  type ScanWork,
  tellComplete,
} from '@/features/scanning/refusals'
import type { Statement } from '@/platform/database'
import { store } from '@/store'
import { insert, SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import type { OutCodeRow } from '@/utils/device/taskTables'
import { alarm, announce, ShowToast, say } from '@/utils/QLib/feedback'
import { packageCount } from '@/utils/TaskManager/codeChecks'
import { latestCodes, newCode, withNewest } from './lineCodes'
import { countLines, excessText, isOfLine, type ScannedLine } from './lineCounts'

export interface LineScanning<Line> {
  lines: Line[]
  codeTable: string
  /** Returns how many packages a line asks for. */
  wanted: (line: Line) => number
  /** What the goods are collected for, such as 发货. */
  purpose: string
  /** A line takes no more codes than it asks for. */
  limitsCount: boolean
  /** New codes stand for whole pallets. */
  marksPallets?: Readonly<Ref<boolean>>
  /** Returns why a new code is refused. Its value is undefined while codes aren't checked. */
  check?: Readonly<Ref<((code: string, line: Line) => Promise<Refusal | undefined>) | undefined>>
  /** Tells the user that a code was collected already. By default, also offers to delete it. */
  onRepeat?: () => unknown
}

/** Collects codes line by line: the open line takes the scans. */
export function useLineScanning<Line extends ScannedLine>({
  lines,
  codeTable,
  wanted,
  purpose,
  limitsCount,
  marksPallets,
  check,
  onRepeat,
}: LineScanning<Line>) {
  const codes = table(codeTable)
  const openLine = shallowRef<Line>()
  /** The latest codes of the open line, newest first. */
  const LineCodes = ref<OutCodeRow[]>([])

  /** Whether the lines hold what they ask for. They may hold more, unless `limitsCount`. */
  const isComplete = computed(
    () =>
      lines.some(({ CollectCount }) => CollectCount > 0) &&
      lines.every((line) => {
        const missing = wanted(line) - line.CollectCount
        return limitsCount ? missing === 0 : missing <= 0
      }),
  )

  const advice = limitsCount ? '请删除多出的码' : '请核对后提交'
  const excessOf = (line: Line) => {
    const text = excessText(line, wanted(line))
    return text && `${text}，${advice}`
  }

  /**
   * Warns if the open line holds too much. Warns about any line if all are complete, or if none is open and
   * `limitsCount`.
   */
  const excess = computed(() => {
    const open = openLine.value
    if (open && !isComplete.value) return excessOf(open)
    const line = (limitsCount || isComplete.value) && lines.find(excessOf)
    return line ? `${lines.length > 1 ? line.ProductName : ''}${excessOf(line)}` : ''
  })

  async function LoadTop10Codes() {
    const line = openLine.value
    if (!line) return
    const latest = await latestCodes(codeTable, line)
    if (line === openLine.value) LineCodes.value = latest
  }

  async function open(line?: Line) {
    openLine.value = line
    LineCodes.value = []
    await LoadTop10Codes()
  }

  const ExpandMenu = (line: Line) => open(line === openLine.value ? undefined : line)

  const lineOf = (code: OutCodeRow) => lines.find((line) => isOfLine(code, line))
  const isShort = (line: Line) => line.CollectCount < wanted(line)

  /** Opens the line that is short since a code was deleted, unless the open one still takes codes. */
  async function openShortLine(among = lines) {
    const line = [openLine.value, ...among].find((one) => one && isShort(one))
    if (line && line !== openLine.value) await open(line)
  }

  const load = () => Promise.all([countLines(lines, codeTable), LoadTop10Codes()])

  /** Changes stored codes, then updates the counts and the codes shown. */
  async function change(statement: Statement) {
    await SqlHelper.ExecuteSql(statement)
    await load()
  }

  const sameCode = (Code: string) => sql`SELECT * FROM ${codes} WHERE Code = ${Code}`
  const find = (Code: string) => SqlHelper.QuerySqlFirst<OutCodeRow>(sameCode(Code))

  const corrections = useCorrections<OutCodeRow>({
    find,
    async remove(code) {
      await change(sql`DELETE FROM ${codes} WHERE Code = ${code.Code}`)
      await openShortLine(lines.filter((line) => isOfLine(code, line)))
      ShowToast.good('删除成功', 'tts')
      return true
    },
    // Once everything is collected, no line is open, and none needs to be chosen.
    correctionRefusal: () => (openLine.value || isComplete.value ? undefined : '请先选择产品'),
    // Check product and level even if the device's settings turn that off for scans.
    replacementRefusal: (code, old) => codeRefusal(code, lineOf(old) as Line),
    replace: ({ Code }, code) =>
      change(sql`UPDATE ${codes} SET Code = ${code} WHERE Code = ${Code}`),
  })

  function take(Code: string): ScanWork {
    const line = openLine.value
    if (!line) return async () => '请选择扫码产品'
    const refusal = codeRefusal(Code, line, store.SysConfig)
    const row = newCode(line, Code, marksPallets?.value)
    // Ask at once, so that all waiting codes are checked in parallel: servers are slower than scanners.
    const checking = refusal ? undefined : check?.value?.(Code, line)

    return async () => {
      if (limitsCount && line.CollectCount >= wanted(line)) {
        const message = excessOf(line)
        if (!message) {
          close(line)
          return { title: '扫码提示', message: `采集数量已满足任务${purpose}需求` }
        }
        // Users who hold the surplus package scan it again to remove it.
        const known = await find(Code)
        return known ? tellKnown(known) : { title: '扫码提示', message }
      }
      if (refusal) return refusal
      if (checking) {
        const known = await find(Code)
        if (known) return tellKnown(known)
        const problem = await checking
        if (problem) return problem
      }
      const wasShort = isShort(line)
      const known = await add(row, line)
      if (known) return tellKnown(known)
      if (!wasShort || isShort(line)) return
      // There may be too many now, as a pallet adds several packages at once.
      const message = excessOf(line)
      if (message) alarm('扫码提示', message)
      else if (limitsCount) {
        close(line)
        announce('扫码提示', `采集数量已满足${purpose}需求`)
      } else tellComplete()
    }
  }

  function close(line: Line) {
    if (line === openLine.value) openLine.value = undefined
  }

  /** Doesn't await the user's answer, so that the next scan needn't wait for it. */
  function tellKnown(known: OutCodeRow): undefined {
    if (onRepeat) onRepeat()
    else corrections.offerRemoval(known)
  }

  /** Stores and counts a code. If it was stored before, returns its row instead. */
  async function add(row: OutCodeRow, line: Line) {
    const insertion = insert(codeTable, { ...row })
    const known = await SqlHelper.StoreNew<OutCodeRow>([insertion], sameCode(row.Code))
    if (known) return known
    line.CollectCount += packageCount(row)
    if (line === openLine.value) LineCodes.value = withNewest(row, LineCodes.value)
    say('采集成功')
  }

  return {
    openLine,
    LineCodes,
    isComplete,
    excess,
    corrections,
    load,
    openShortLine,
    ExpandMenu,
    take,
    change,
  }
}
