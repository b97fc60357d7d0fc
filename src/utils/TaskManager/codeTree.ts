import type { CodeNode } from '@/records/collect'
import { type CodeRow, UNPACKED } from '../device/taskTables'

type PackedCode = Pick<CodeRow, 'Code' | 'PCode' | 'Stack'> & { Level?: number }

/**
 * Builds the tree of a task's codes below `parent`, from `level` down. A task may have hundreds of thousands,
 * so each row is visited once and itself becomes the node of its code.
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
    // The level isn't part of the request.
    node.Level = undefined
    if (PCode === UNPACKED) node.PCode = ''
    if (Level > 1) node.Nodes = levels[Level - 1](Code)
  }
  return levels[level](parent)
}

/** Returns a lookup of the codes in a package, which also works if codes precede their package. */
function contentsOfPackages() {
  const packages = new Map<string, CodeNode[]>()
  let last: string | undefined
  let nodes: CodeNode[] = []
  return (code: string) => {
    // Most codes are in the same package as the one before.
    if (code === last) return nodes
    last = code
    nodes = packages.get(code) ?? []
    if (nodes.length === 0) packages.set(code, nodes)
    return nodes
  }
}
