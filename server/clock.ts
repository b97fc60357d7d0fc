import dayjs from 'dayjs'

export const now = () => dayjs().format('YYYY-MM-DD HH:mm:ss')
