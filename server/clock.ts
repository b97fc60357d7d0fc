import dayjs from 'dayjs'

// The company's day is that of China, wherever its servers stand in.
process.env.TZ = 'Asia/Shanghai'

let moment = ''

export const now = () => moment || dayjs().format('YYYY-MM-DD HH:mm:ss')

/** Lets what is recorded meanwhile tell when it happened, where that was earlier than this minute. */
export function at<Made>(time: string | undefined, record: () => Made): Made {
  const before = moment
  if (time && !now().startsWith(time)) moment = dayjs(time).format('YYYY-MM-DD HH:mm:ss')
  try {
    return record()
  } finally {
    moment = before
  }
}

export const daysAgo = (days: number, time = '00:00:00') =>
  `${dayjs().subtract(days, 'day').format('YYYY-MM-DD')} ${time}`

/** Bills are numbered by the day on which they were made. */
export const billNo = (kind: string, number: number, days = 0) =>
  `${kind}.${dayjs(now()).subtract(days, 'day').format('YYYYMMDD')}-${String(number).padStart(4, '0')}`
