import { largeAgainstSmall } from '../collecting/screen'

export const name = 'Time of a scan for a bill without a task, with 10,000 codes against 100 codes'
export const bound = 1.2
export const measure = largeAgainstSmall('counting', 100, 10_000)
