import dayjs from 'dayjs'

// The company is in China, wherever this server runs.
process.env.TZ = 'Asia/Shanghai'

let moment = ''

export const now = () => moment || dayjs().format('YYYY-MM-DD HH:mm:ss')

/**
 * Runs `record` with the clock set to `time`, unless the current time begins with that text, as with today's
 * date.
 */
export function withClockAt<Made>(time: string | undefined, record: () => Made): Made {
  const before = moment
  if (time && !now().startsWith(time)) moment = dayjs(time).format('YYYY-MM-DD HH:mm:ss')
  try {
    return record()
  } finally {
    moment = before
  }
}

/** Returns when a task is booked: now, or on the date that the user chose. Only chosen dates have no time. */
export const bookingTime = (CreateTime?: string) =>
  withClockAt(CreateTime?.length === 10 ? CreateTime : undefined, now)

export const daysAgo = (days: number, time = '00:00:00') =>
  `${dayjs().subtract(days, 'day').format('YYYY-MM-DD')} ${time}`

/** Returns the number of a bill that was created `days` ago. */
export const billNo = (kind: string, number: number, days = 0) =>
  `${kind}.${dayjs(now()).subtract(days, 'day').format('YYYYMMDD')}-${String(number).padStart(4, '0')}`
