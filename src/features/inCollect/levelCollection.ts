import { computed, reactive, ref } from 'vue'
import { productRefusal, tellComplete } from '@/features/scanning/refusals'
import { vibration } from '@/platform/vibration'
import { agrees } from '@/screen'
import { store } from '@/store'
import { SqlHelper, sql } from '@/utils/device/SqlHelper'
import { type InCollectTask, UNPACKED } from '@/utils/device/taskTables'
import { CodePL } from '@/utils/QLib/codes'
import { formatTime } from '@/utils/QLib/dates'
import { alarm, ShowToast, say } from '@/utils/QLib/feedback'
import { useCodeTable } from './codeTable'
import { COMPLETE, type CollectedCode, type Collection } from './collection'
import type { LevelCount } from './levels'
import { collected, countCode, expectedLevel, levelEntry } from './packing'
import { isCollected } from './tasks'

const START = '请开始扫描1级包装码'
const GO_ON = '请继续采集1级包装码'

/**
 * Collects single labels: first those of the units, then that of the package around them, which becomes their
 * parent, and so on up to the top level.
 */
export function levelCollection(task: InCollectTask): Collection {
  const { codes, store: storeCode, change, ...table } = useCodeTable(task)
  const levels = reactive<LevelCount[]>(JSON.parse(task.LevelCounts))
  const RealCount = computed(() => collected(levels))
  const ScanTips = ref(START)

  const levelRefusal = (level: number, expected = expectedLevel(levels)) =>
    store.SysConfig.CheckLevel && level !== 0 && level !== expected
      ? `此二维码是${level}级码,无法录入！\r\n您需要扫描${expected}级码`
      : undefined

  /** Updates the counts from the stored codes, and tells the user how to go on. */
  async function resume(startTip: string) {
    const counts = await SqlHelper.QuerySql<{ Level: number; Count: number; Loose: number }>(
      sql`SELECT Level, count(*) AS Count, sum(PCode = ${UNPACKED}) AS Loose
        FROM ${codes} GROUP BY Level`,
    )
    for (const entry of levels) {
      const { Count = 0, Loose = 0 } = counts.find(({ Level }) => Level === entry.Level) ?? {}
      entry.CollectCount = Count
      entry.UnPCodeCount = Loose
    }
    const level = expectedLevel(levels)
    if (level > 1) {
      ScanTips.value = `请继续扫描${level}级包装码`
      ShowToast(ScanTips.value, 'tts')
    } else ScanTips.value = isCollected(RealCount.value, task) ? COMPLETE : startTip
  }

  async function add(Code: string) {
    const Level = expectedLevel(levels)
    const row = {
      Code,
      PCode: UNPACKED,
      Level,
      CreateTime: formatTime(new Date()),
    }
    // Must contain '----' as a constant, so that the index of the unpacked codes is used.
    const pack = sql`UPDATE ${codes} SET PCode = ${Code} WHERE PCode = '----' AND Level = ${Level - 1}`
    const stored = await storeCode(row, ...(Level > 1 ? [pack] : []))
    if (!stored) return false
    table.show(stored)
    say('采集成功')
    tellNext(Level)
    return true
  }

  function tellNext(level: number) {
    const { BaseLevelCount, unit } = levelEntry(levels, level)
    switch (countCode(levels, task.TotalCount)) {
      case 'complete':
        ScanTips.value = COMPLETE
        tellComplete()
        break
      case 'full':
        ScanTips.value = `${level}级码已采足${BaseLevelCount}${unit}，请采集${level + 1}级包装码`
        vibration.twice()
        ShowToast(ScanTips.value, 'appendtts')
        break
      case 'nextPackage':
        ScanTips.value = GO_ON
        ShowToast(GO_ON, 'appendtts')
    }
  }

  async function remove({ Code, Level = 0, PCode }: CollectedCode) {
    if (PCode !== UNPACKED) {
      const message = `此${Level}级码已归属${Level + 1}级码${PCode}下，不可中途删除`
      alarm('扫码提示', message)
      return false
    }
    if (Level > 1 && !(await agreesToUnpack(Level))) return false
    await change(sql`WITH
      whole(Code) AS (SELECT ${Code}),
      inside(Code) AS (SELECT Code FROM ${codes} WHERE PCode IN whole),
      deeper(Code) AS (SELECT Code FROM ${codes} WHERE PCode IN inside),
      deepest(Code) AS (SELECT Code FROM ${codes} WHERE PCode IN deeper)
      DELETE FROM ${codes}
        WHERE Code IN whole OR Code IN inside OR Code IN deeper OR Code IN deepest`)
    ShowToast.good('删除成功', 'tts')
    const before = expectedLevel(levels)
    await resume(GO_ON)
    if (before > 1 && expectedLevel(levels) === 1) ShowToast(GO_ON, 'appendtts')
    return true
  }

  function agreesToUnpack(level: number) {
    vibration.long()
    return agrees({
      title: '重要提示',
      message: `当前删除的是${level}级包装码，删除此码会同时删除此包装下的所有包装码`,
      confirmText: '确定删除',
      cancelText: '取消操作',
      danger: 'confirm',
    })
  }

  return {
    ...table,
    RealCount,
    ScanTips,
    levels,
    load: () => Promise.all([resume(START), table.load()]),
    levelRefusal,
    add,
    remove,
    replacementRefusal(code, old) {
      const { ProductNum, Level } = CodePL(code, task)
      const wrongProduct = store.SysConfig.CheckProduct && productRefusal(ProductNum, task)
      return wrongProduct || levelRefusal(Level, old.Level)
    },
    replace: ({ Code }, code) =>
      change(
        sql`UPDATE ${codes} SET Code = ${code} WHERE Code = ${Code}`,
        sql`UPDATE ${codes} SET PCode = ${code} WHERE PCode = ${Code}`,
      ),
  }
}
