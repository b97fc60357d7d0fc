import type { GivenUp } from '@/features/scanning/givenUp'
import type { Booking } from '@/utils/TaskManager/booking'
import type { SentGoods } from '@/utils/TaskManager/goodsNotes'
import type { Book } from '@/utils/TaskManager/submitGoods'
import type { CustomerTask, TaskStore } from './taskStore'

/** Which device has a bill, if any; some servers don't tell. */
interface Held {
  IsSyncDevice?: number
  SyncDeviceID: string
}

/** What differs between the tasks that bring goods to customers and those that take them back. */
export interface TaskKind<
  Task extends CustomerTask = CustomerTask,
  Result extends SentGoods = SentGoods,
> {
  tasks: TaskStore<Task>
  customer(task: Task): string
  /** What a mixed scan still lacks besides its codes. */
  refuseHead(task: Task): string | undefined
  /** The field of a line that holds the packages it asks for. */
  wanted: 'SaleCount' | 'RevokeCount'
  /** What the goods are collected for, such as 发货. */
  purpose: string
  /** Whether a task must hold just what it asks for. */
  isStrict(): boolean
  /** What to do with a bill that asks for a part of a package. */
  wayForParts: string
  /** Tells the lists that tasks have been stored, changed or submitted. */
  changed: 'ReLoadUnfinishedPlans' | 'ReLoadUnProductRevokePlans'
  /** Tells them which tasks a scanning screen has left. */
  left: 'OutCollectOver' | 'ProductRevokeCollectOver'
  listPage: string
  formPage: string
  /** Nothing where no bill has that number. */
  readBill(BillNo: string): Promise<Held | undefined>
  /** The newest bills that wait for their goods, whoever has them. */
  waitingBills(): Promise<(Held & { BillNo: string })[]>
  givenUp: GivenUp
  /** Keeps a bill for this device, and gives it up. */
  mark: '/api/collect/ProductSaleTaskMarkSync' | '/api/collect/ProductStorageRevokeTaskMarkSync'
  release:
    | '/api/collect/ProductSaleTaskCancleMarkSync'
    | '/api/collect/ProductStorageRevokeTaskCancleMarkSync'

  /** Asks the servers what they would book; undefined when that couldn't be asked. */
  check(task: Task): Promise<Result | undefined>
  /** Shows that to the user, who has it booked. */
  confirm(result: Result, book: Book, task: Task): Promise<unknown>
  booking: Booking<Result>
}

/** Packages that a line asks for. */
export const wantedBy =
  ({ wanted }: Pick<TaskKind, 'wanted'>) =>
  (line: CustomerTask['Products'][number]) =>
    Number(line[wanted])
