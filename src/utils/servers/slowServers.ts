import dayjs from 'dayjs'
import { formatDate } from '../QLib/dates'

const SLOWEST_SERVER = 2 * 60_000

/** Whether no server can still be working on a request. `abs`, as the clock may have been changed. */
export const wasSentLongAgo = (time: number | string) =>
  Math.abs(dayjs().diff(time)) > SLOWEST_SERVER

/** Returns from when on users can know that an unanswered request had no effect; empty once they can. */
export const knownFrom = (time: number | string) =>
  wasSentLongAgo(time) ? '' : formatDate(dayjs(time).valueOf() + SLOWEST_SERVER + 59_999, 'HH:mm')
