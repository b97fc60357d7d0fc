import { expect, test } from 'vitest'
import { CodeRecursionToTree } from './codeTree'

const row = (Code: string, Level: number, PCode = '----') => ({ Code, PCode, Level, Stack: '' })

test('packs each code into its package, whichever was read first', () => {
  const rows = [
    row('a1', 1, 'b1'),
    row('b1', 2, 'c1'),
    row('c2', 3),
    row('a2', 1, 'b1'),
    row('b2', 2, 'c1'),
    row('c1', 3),
    row('lost', 1, 'nowhere'),
  ]
  const unit = (Code: string) => ({ Code, PCode: 'b1', Stack: '' })
  expect(CodeRecursionToTree(3, rows)).toEqual([
    { Code: 'c2', PCode: '', Stack: '', Nodes: [] },
    {
      Code: 'c1',
      PCode: '',
      Stack: '',
      Nodes: [
        { Code: 'b1', PCode: 'c1', Stack: '', Nodes: [unit('a1'), unit('a2')] },
        { Code: 'b2', PCode: 'c1', Stack: '', Nodes: [] },
      ],
    },
  ])
  expect(CodeRecursionToTree(1, [row('a', 1)])).toEqual([{ Code: 'a', PCode: '', Stack: '' }])
})
