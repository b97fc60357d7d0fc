import { scanAgainstInsert } from '../collecting/screen'

export const name = 'Time of a scan for a transfer, against a bare committed insert'
export const bound = 1.5
export const measure = scanAgainstInsert('transferring')
