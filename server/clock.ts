import dayjs from 'dayjs'

// The company's day is that of China, wherever its servers stand in.
process.env.TZ = 'Asia/Shanghai'

export const now = () => dayjs().format('YYYY-MM-DD HH:mm:ss')

export const daysAgo = (days: number, time = '00:00:00') =>
  `${dayjs().subtract(days, 'day').format('YYYY-MM-DD')} ${time}`

/** Bills are numbered by the day on which they were made. */
export const billNo = (kind: string, number: number, days = 0) =>
  `${kind}.${dayjs().subtract(days, 'day').format('YYYYMMDD')}-${String(number).padStart(4, '0')}`
