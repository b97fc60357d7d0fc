import { largeAgainstSmall } from '../collecting/screen'

export const name =
  'Time of a scan of goods coming back, with 100,000 codes over 50 lines against 100 codes'
export const bound = 1.2
export const measure = largeAgainstSmall('returning')
