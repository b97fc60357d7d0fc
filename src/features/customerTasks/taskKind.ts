import type { PendingReleases } from '@/features/scanning/pendingReleases'
import type { Booking } from '@/utils/TaskManager/booking'
import type { SentGoods } from '@/utils/TaskManager/requestNotes'
import type { Book } from '@/utils/TaskManager/submitGoods'
import type { CustomerTask, TaskStore } from './taskStore'

/** The device that has a bill, if any. Some replies don't tell. */
interface Held {
  IsSyncDevice?: number
  SyncDeviceID?: string
}

/** What differs between tasks that ship goods to customers and tasks that take them back. */
export interface TaskKind<
  Task extends CustomerTask = CustomerTask,
  Result extends SentGoods = SentGoods,
> {
  tasks: TaskStore<Task>
  customer(task: Task): string
  /** Returns what a mixed scan lacks besides its codes. */
  headRefusal(task: Task): string | undefined
  /** The field of a line that holds the number of packages wanted. */
  wantedField: 'SaleCount' | 'RevokeCount'
  /** What the goods are collected for, such as 发货. */
  purpose: string
  /** Whether a task must hold exactly what it asks for. */
  isStrict(): boolean
  /** Tells users what to do with a bill that asks for part of a package. */
  partialPackageAdvice: string
  /** Emitted when tasks were stored, changed or submitted. */
  changedEvent: 'ReLoadUnfinishedPlans' | 'ReLoadUnProductRevokePlans'
  /** Emitted with the ids of the tasks that a scanning screen has left. */
  scanEndedEvent: 'OutCollectOver' | 'ProductRevokeCollectOver'
  listPage: string
  formPage: string
  /** Resolves to undefined if no bill has that number. */
  readBill(BillNo: string): Promise<Held | undefined>
  /** The newest bills whose goods haven't been collected, whichever device has them. */
  waitingBills(): Promise<(Held & { BillNo: string })[]>
  pendingReleases: PendingReleases
  reservePath:
    | '/api/collect/ProductSaleTaskMarkSync'
    | '/api/collect/ProductStorageRevokeTaskMarkSync'
  releasePath:
    | '/api/collect/ProductSaleTaskCancleMarkSync'
    | '/api/collect/ProductStorageRevokeTaskCancleMarkSync'

  /** Asks the servers what they would book. Resolves to undefined if that failed. */
  check(task: Task): Promise<Result | undefined>
  /** Shows the result to the user, who can then have it booked. */
  confirm(result: Result, book: Book, task: Task): Promise<unknown>
  booking: Booking<Result>
}

/** Returns a function that tells how many packages a line asks for. */
export const wantedBy =
  ({ wantedField }: Pick<TaskKind, 'wantedField'>) =>
  (line: CustomerTask['Products'][number]) =>
    Number(line[wantedField])
