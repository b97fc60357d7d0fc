import type { ClearningLog, UsedDisinfectant } from '../../src/records/books'
import { withClockAt } from '../clock'
import { type Handlers, Refusal } from '../handlers'
import { takeOut } from '../stock'
import { allocateUsableStock, readLine } from '../stock/bills'
import { material, materialOf } from '../stock/items'
import { recordBook } from './book'
import { cleanings } from './opening'

const book = recordBook<ClearningLog>('cleanings', cleanings, 'CleanTime', [
  'Area',
  'Actioner',
  'Consumables',
  'Remark',
])

export const cleaningBook: Handlers = {
  '/api/Ledger/QueryClearningLogs': book.query,
  '/api/Ledger/CreateClearningLog': ({ ConsumablesJson, ...record }, context) => {
    const { world, member } = context
    const used: UsedDisinfectant[] = JSON.parse(ConsumablesJson || '[]')
    if (!used.length) throw new Refusal(-1, '请选择消杀剂')
    const lines = used.map(({ ItemID, UseCount, UseRemark: Remark, OutItemJson }) =>
      readLine(world, material, ItemID, UseCount, { Remark, OutItemJson }),
    )
    const shares = allocateUsableStock(context, material, lines, 'Config').flatMap((line) =>
      line.shares.map((share) => ({ ...share, remark: share.remark || line.Remark })),
    )
    const Loger = record.Actioner || member.StaffName
    withClockAt(record.CleanTime, () =>
      takeOut(world, shares, { Desc: '清洁消毒', BillNo: '', Loger }),
    )
    const texts = lines.map(({ ItemID, count }) => {
      const { ItemName, Unit } = materialOf(world, ItemID)
      return `${ItemName} ${count}${Unit}`
    })
    return book.create({ ...record, Consumables: texts.join('、') }, context)
  },
}
