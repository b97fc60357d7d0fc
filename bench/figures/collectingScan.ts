import { scanAgainstInsert } from '../collecting/screen'

export const name = 'Time of a scan, against a bare committed insert of its row'
export const bound = 1.5
export const measure = scanAgainstInsert('producing')
