import { computed, ref } from 'vue'
import { levelRefusal, productRefusal, tellComplete } from '@/features/scanning/refusals'
import { store } from '@/store'
import { SqlHelper, sql } from '@/utils/device/SqlHelper'
import { type InCollectTask, inCodeTable } from '@/utils/device/taskTables'
import { CodePL } from '@/utils/QLib/codes'
import { formatTime } from '@/utils/QLib/dates'
import { ShowToast, say } from '@/utils/QLib/feedback'
import { useCodeTable } from './codeTable'
import { COMPLETE, type Collection } from './collection'
import type { LevelCount } from './levels'
import { isCollected } from './tasks'

const numberAfter = (last = '0') => `${Number.parseInt(last, 10) + 1}号托盘`

/** Collects set labels. The servers know what each package holds, so only the top level is scanned. */
export function labelSetCollection(task: InCollectTask): Collection {
  const { codes, store: storeCode, change, ...table } = useCodeTable(task, numberAfter)
  const [{ Level: topLevel }]: LevelCount[] = JSON.parse(task.LevelCounts)
  const RealCount = ref(0)

  async function countCodes() {
    RealCount.value = await SqlHelper.QueryTableCount(inCodeTable(task.TaskID))
  }

  // Unlike single labels, set labels without a level are refused.
  const wrongLevel = (level: number) => levelRefusal(level, topLevel)

  return {
    ...table,
    RealCount,
    ScanTips: computed(() =>
      isCollected(RealCount.value, task) ? COMPLETE : `请扫描${topLevel}级包装码`,
    ),
    load: () => Promise.all([countCodes(), table.load()]),
    levelRefusal: (level) => (store.SysConfig.CheckLevel ? wrongLevel(level) : undefined),
    async add(Code) {
      const stored = await storeCode({ Code, CreateTime: formatTime(new Date()) })
      if (!stored) return false
      table.show(stored)
      RealCount.value++
      say('采集成功')
      if (RealCount.value === Number(task.TotalCount)) tellComplete()
      return true
    },
    async remove({ Code }) {
      await change(sql`DELETE FROM ${codes} WHERE Code = ${Code}`)
      ShowToast.good('删除成功', 'tts')
      await countCodes()
      return true
    },
    replacementRefusal(code) {
      const { ProductNum, Level } = CodePL(code, task)
      return productRefusal(ProductNum, task) ?? wrongLevel(Level)
    },
    replace: ({ Code }, code) =>
      change(sql`UPDATE ${codes} SET Code = ${code} WHERE Code = ${Code}`),
  }
}
