import { largeAgainstSmall } from '../collecting/screen'

export const name = 'The same for goods leaving stock, 100,000 codes over 50 lines against 100'
export const bound = 1.2
export const measure = largeAgainstSmall('shipping')
