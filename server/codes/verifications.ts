/*
 * Keeps two logs for a world: consumers' lookups of codes, and problems found with codes. Both
 * open with one entry about the same sold demo code. New lookups are put at the front, so readers
 * get the newest first without sorting.
 */
import type { TraceCodeLog, TraceCodeUnusualLog } from '../../src/records/codeBatches'
import { daysAgo, now } from '../clock'
import { demoCodes } from '../company/goods'
import { type World, worldState } from '../world'

/** All lookups of codes by consumers, newest first. */
export const verifications = worldState<TraceCodeLog[]>('verifications', () => [
  {
    Code: demoCodes.sold,
    TraceTime: daysAgo(10, '19:22:00'),
    Province: '湖北省',
    City: '武汉市',
    District: '江夏区',
    Address: '文化大道',
    IP: '203.0.113.24',
  },
])

export const verificationsOf = (world: World, code: string) =>
  verifications(world).filter(({ Code }) => Code === code)

export function noteVerification(world: World, Code: string, IP: string) {
  const place = { Province: '陕西省', City: '西安市', District: '雁塔区', Address: '小寨东路' }
  // Each lookup gets the same place; just the code, IP and time differ. `unshift` rather than
  // `push` keeps the order.
  verifications(world).unshift({ ...place, Code, IP, TraceTime: now() })
}

/** Problems with codes, newest first. */
export const unusualCodes = worldState<TraceCodeUnusualLog[]>('unusualCodes', () => [
  {
    Code: demoCodes.sold,
    LogTime: daysAgo(26, '08:00:00'),
    UnusualType: '入库异常',
    UnusualReason: '入库时未扫描托盘码',
    Creater: '韩大海',
  },
])
