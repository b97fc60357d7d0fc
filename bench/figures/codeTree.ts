import { UNPACKED } from '../../src/utils/device/taskTables'
import { CodeRecursionToTree } from '../../src/utils/TaskManager/codeTree'
import { median } from '../median'

const ROUNDS = 15
const CODES = 200_000

export const name = 'Time to build the submission tree of 200,000 codes, against writing it as JSON'
export const bound = 0.5

const BOX = 11
const CARTON = 111

const code = (index: number) => `K0410010${String(index).padStart(8, '0')}`

/** Cartons of ten boxes, with ten bags each. The code of a package follows those of its contents. */
function packedCode(index: number) {
  const place = index % CARTON
  const row = (Level: number, PCode: string) => ({ Code: code(index), PCode, Level, Stack: '' })
  const carton = index - place + CARTON - 1
  if (index === carton) return row(3, UNPACKED)
  const box = index - (place % BOX) + BOX - 1
  return index === box ? row(2, code(carton)) : row(1, code(box))
}

export async function measure() {
  const stored = JSON.stringify(Array.from({ length: CODES }, (_, index) => packedCode(index)))
  const times: number[][] = [[], []]
  for (let round = 0; round < ROUNDS; round++) {
    const rows = JSON.parse(stored)
    const begin = performance.now()
    const tree = CodeRecursionToTree(3, rows)
    const built = performance.now()
    JSON.stringify(tree)
    times[0].push(built - begin)
    times[1].push(performance.now() - built)
  }
  const [building, writing] = times.map(median)
  return building / writing
}
