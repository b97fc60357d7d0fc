import type { CodeNode } from '@/records/collect'
import { type CodeRow, UNPACKED } from './taskTables'

type PackedCode = Pick<CodeRow, 'Code' | 'PCode' | 'Stack'> & { Level?: number }

/**
 * The tree of a task's codes from a level down, below a parent. Each row is read once, and becomes the
 * node of its code: a task may have hundreds of thousands.
 */
export function CodeRecursionToTree(
  level: number,
  rows: readonly PackedCode[],
  parent = UNPACKED,
): CodeNode[] {
  const levels = Array.from({ length: level + 1 }, contentsOfPackages)
  for (const row of rows) {
    const node: PackedCode & CodeNode = row
    const { Code, PCode, Level = 0 } = row
    if (Level > level) continue
    levels[Level](PCode).push(node)
    // The level isn't sent.
    node.Level = undefined
    if (PCode === UNPACKED) node.PCode = ''
    if (Level > 1) node.Nodes = levels[Level - 1](Code)
  }
  return levels[level](parent)
}

/** Gives the list of a package's codes, and makes it for whichever comes first: the package or one of its codes. */
function contentsOfPackages() {
  const packages = new Map<string, CodeNode[]>()
  let last: string | undefined
  let nodes: CodeNode[] = []
  return (code: string) => {
    // Most codes lie in the package of the one before.
    if (code === last) return nodes
    last = code
    nodes = packages.get(code) ?? []
    if (nodes.length === 0) packages.set(code, nodes)
    return nodes
  }
}
