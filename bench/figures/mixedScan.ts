import { scanAgainstInsert } from '../collecting/screen'

export const name = 'Time of a mixed scan, against a bare committed insert'
export const bound = 1.5
export const measure = scanAgainstInsert('mixed')
