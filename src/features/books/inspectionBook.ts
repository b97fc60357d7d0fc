import type { SanitationCheckLog } from '@/records/books'
import { checkResults, requireRemark } from './book'

/** What the books for sanitation and for pest control have in common. */
export const inspectionBook = {
  card: (log: SanitationCheckLog) => ({
    title: log.Area,
    facts: {
      检测方式: log.CheckType,
      责任员工: log.Actioner,
      检测时间: log.CheckTime,
    },
  }),
  fields: {
    Actioner: { label: '检查员工', as: 'staff', id: 'ActionerID' },
    Area: { label: '检查区域' },
    CheckTime: { label: '检查时间', as: 'time' },
    CheckType: { label: '检查方式' },
    CheckResult: { label: '检查结果', as: 'result', options: checkResults },
  },
  checks: requireRemark,
} as const
