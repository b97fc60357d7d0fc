import dayjs from 'dayjs'
import { formatDate } from '../QLib/dates'

const SLOWEST_SERVER = 2 * 60_000

/** Whether no server can still be working on a request. `abs`, as the clock may have been changed. */
export const wasSentLongAgo = (time: number | string) =>
  Math.abs(dayjs().diff(time)) > SLOWEST_SERVER

/** Returns the time (HH:mm) from which users can tell that a request had no effect. Empty if they can now. */
export const outcomeKnownFrom = (time: number | string) =>
  wasSentLongAgo(time) ? '' : formatDate(dayjs(time).valueOf() + SLOWEST_SERVER + 59_999, 'HH:mm')
