import { scanAgainstInsert } from '../collecting/screen'

export const name = 'Time of a scan of goods leaving stock, against a bare committed insert'
export const bound = 1.5
export const measure = scanAgainstInsert('shipping')
