import dayjs from 'dayjs'

type Moment = Date | number | string

/** In local time, as every date of the app: `toISOString` gives yesterday until eight in the morning. */
export const formatDate = (moment: Moment, pattern = 'YYYY-MM-DD') => dayjs(moment).format(pattern)

export const formatTime = (moment: Moment) => formatDate(moment, 'YYYY-MM-DD HH:mm:ss')

export const today = () => formatDate(new Date())

export const nextDay = (date: string) => formatDate(dayjs(date).add(1, 'day').toDate())
