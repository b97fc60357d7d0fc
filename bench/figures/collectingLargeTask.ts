import { largeAgainstSmall } from '../collecting/screen'

export const name = 'Time of a scan in a task with 100,000 codes, against one with 100 codes'
export const bound = 1.2
export const measure = largeAgainstSmall('producing')
