import { yearsAgainstWeek } from '../years/device'

export const name =
  'Time from a tap to the list of open tasks, after 1,000 finished tasks against 100'
export const bound = 1.3
export const measure = yearsAgainstWeek('openTasks')
