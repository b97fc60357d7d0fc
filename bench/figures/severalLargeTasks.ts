import { largeAgainstSmall } from '../collecting/screen'

export const name =
  'Time of a scan for ten shipments at once, with 100,000 codes over 50 lines against 1,000 codes'
export const bound = 1.2
export const measure = largeAgainstSmall('shippingSeveral', 1000)
