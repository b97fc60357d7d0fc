import { yearsAgainstWeek } from '../years/device'

export const name = 'Time of a submission, after 1,000 finished tasks against 100'
export const bound = 1.3
export const measure = yearsAgainstWeek('submission')
