import dayjs from 'dayjs'

type Moment = Date | number | string

/** Formats in local time. In China, `toISOString` gives yesterday's date until eight in the morning. */
export const formatDate = (moment: Moment | null | undefined, pattern = 'YYYY-MM-DD') =>
  moment ? dayjs(moment).format(pattern) : ''

export const formatTime = (moment: Moment | null | undefined) =>
  formatDate(moment, 'YYYY-MM-DD HH:mm:ss')

export const today = () => formatDate(new Date())

export const nextDay = (date: string) => formatDate(dayjs(date).add(1, 'day').toDate())

/** The fields of a query for these days and all between. Servers exclude the last day of a range. */
export const billRange = (from: string, to: string) => ({ BillSTime: from, BillETime: nextDay(to) })

/** The last day that can be asked for or chosen. Not based on today, as the device's clock may be behind. */
export const LAST_DAY = '2099-12-30'

/** Like `billRange`, for all days since this one. */
export const billsSince = (day: string) => billRange(day, LAST_DAY)
