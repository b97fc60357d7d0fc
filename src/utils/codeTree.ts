import type { CodeNode } from '@/records/collect'
import { type CodeRow, UNPACKED } from './taskTables'

type PackedCode = Pick<CodeRow, 'Code' | 'PCode' | 'Level' | 'Stack'>

/** The tree of a task's codes from a level down, below a parent. It reads each row once. */
export function CodeRecursionToTree(
  level: number,
  rows: readonly PackedCode[],
  parent = UNPACKED,
): CodeNode[] {
  // For each level, the codes packed into each package above it; child or package, whichever comes first makes the list.
  const packed: Map<string, CodeNode[]>[] = Array.from({ length: level + 1 }, () => new Map())
  const contents = (below: number, code: string) => {
    const nodes = packed[below].get(code) ?? []
    if (nodes.length === 0) packed[below].set(code, nodes)
    return nodes
  }
  for (const { Code, PCode, Level, Stack } of rows) {
    if (Level > level) continue
    const node: CodeNode = { Code, PCode: PCode === UNPACKED ? '' : PCode, Stack }
    if (Level > 1) node.Nodes = contents(Level - 1, Code)
    contents(Level, PCode).push(node)
  }
  return contents(level, parent)
}
