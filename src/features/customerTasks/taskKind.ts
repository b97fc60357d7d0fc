import type { CustomerTask, TaskStore } from './taskStore'

/** What differs between the tasks that bring goods to customers and those that take them back. */
export interface TaskKind<Task extends CustomerTask = CustomerTask, Result = unknown> {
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
  /** Tells the lists that tasks have been stored, changed or submitted. */
  changed: 'ReLoadUnfinishedPlans' | 'ReLoadUnProductRevokePlans'
  /** Tells them which tasks a scanning screen has left. */
  left: 'OutCollectOver' | 'ProductRevokeCollectOver'
  listPage: string
  formPage: string
  /** Keeps a bill for this device, and gives it up. */
  mark: '/api/collect/ProductSaleTaskMarkSync' | '/api/collect/ProductStorageRevokeTaskMarkSync'
  release:
    | '/api/collect/ProductSaleTaskCancleMarkSync'
    | '/api/collect/ProductStorageRevokeTaskCancleMarkSync'

  /** Asks the servers what they would book; undefined when that couldn't be asked. */
  check(task: Task): Promise<Result | undefined>
  /** True once the user has confirmed that, and it is booked. */
  confirm(result: Result, task: Task): Promise<boolean | undefined>
  /** Whether a refused code is where this task would have brought it. */
  isBooked(task: Task, code: string): Promise<boolean>
  /** The codes that an earlier attempt has not moved. */
  heldBack?(TaskID: string): Promise<Set<string>>
  /** Notes that an earlier attempt has booked the task. */
  recordAttempt(TaskID: string): Promise<unknown>
}

/** Packages that a line asks for. */
export const wantedBy =
  ({ wanted }: Pick<TaskKind, 'wanted'>) =>
  (line: CustomerTask['Products'][number]) =>
    Number(line[wanted])
