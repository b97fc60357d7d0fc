import { largeAgainstSmall } from '../collecting/screen'

export const name = 'Time of a scan for a transfer, with 100,000 codes against 100 codes'
export const bound = 1.2
export const measure = largeAgainstSmall('transferring')
