import dayjs from 'dayjs'
import type { StoreAccount, StoreAccountLog } from '../../src/records/money'
import { worldState } from '../world'
import { factoryOrg, salesOrg } from './organisations'
import { staff } from './staff'

type Row = [name: string, number: string, description: string, start: number, organisation?: number]

const rows: Row[] = [
  ['清河农商银行基本户', '6200 0000 0000 0018', '对公收付款', 1_268_000],
  ['微信商户', 'HXG-WX-01', '门店与小额收款', 12_460.5],
  ['备用金', 'XJ-01', '出纳保管的现金', 3_000],
  ['南湖农商银行一般户', '6200 0000 0000 0066', '配货中心运费与仓储', 45_800, salesOrg],
]

/** Accounts with their opening balances. Later changes are in the `journal`. */
export const accounts = worldState('accounts', () =>
  rows.map(
    ([AccountType, AccountNo, AccountDesc, AccountBalance, StoreID], index): StoreAccount => ({
      ID: 31 + index,
      AccountType,
      AccountNo,
      AccountDesc,
      AccountBalance,
      IsDefault: index === 0 ? 1 : 0,
      Remark: '',
      CreateTime: '2023-03-01 09:30:00',
      StoreID: StoreID ?? factoryOrg,
    }),
  ),
)

type Movement = [account: number, kind: string, amount: number, remark?: string]

/** Payments that don't belong to a bill. */
const movements: Movement[] = [
  [0, '工资', -386_400, '上月工资'],
  [0, '利息', 318.46],
  [1, '门店收款', 1_268.3],
  [2, '宴请', -486, '接待经销商'],
  [0, '缴费', -38_215.77, '车间电费'],
  [3, '运费', -1_900],
]

/** All payments of the accounts, newest first. */
export const journal = worldState('journal', (world) =>
  movements.map(([account, LogType, ChangeAmount, Remark = ''], index): StoreAccountLog => {
    const { ID, AccountType, StoreID } = accounts(world)[account]
    const { StaffName, StaffID } = staff(world)[1]
    const time = dayjs().subtract(index + 1, 'day')
    return {
      AccountID: ID,
      LogType,
      ChangeAmount,
      OperatingTime: time.format('YYYY-MM-DD 10:20'),
      DocUrls: '',
      Operator: StaffName,
      OperatorID: StaffID,
      BillNo: '',
      Customer: '',
      CustomerID: undefined,
      Supplier: '',
      SupplierID: '',
      Remark,
      AccountType,
      CreateTime: time.format('YYYY-MM-DD 17:05:00'),
      StoreID,
    }
  }),
)
