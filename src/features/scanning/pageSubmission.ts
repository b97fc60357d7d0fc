import { toast, usePage } from '@/screen'
import { restIsLeft } from '@/utils/attempts'
import type { Sent } from '@/utils/TaskManager/notes'
import type { Removal } from '@/utils/TaskManager/refusals'
import { type Booking, submit } from '@/utils/TaskManager/submission'

/** What a page has scanned without making a task of it. The page itself stands for one. */
export interface ScannedCodes extends Sent {
  Codes: string[]
}

type Road<Request extends ScannedCodes> = Omit<Booking<Request>, 'record' | 'reload'>

/**
 * Submits what a page has scanned. True once all of it is booked; what was added since an earlier
 * submission without an answer is left to be submitted, which the user learns.
 */
export function usePageSubmission<Request extends ScannedCodes>(
  road: Road<Request>,
  /** Takes booked codes out. True when others are left. */
  drop: (codes: string[], reply: unknown) => boolean | Promise<boolean>,
) {
  const [TaskID] = usePage().address.split('?')
  let hasRest = false
  const booking: Booking<Request> = {
    ...road,
    record: () => [],
    async reload({ Codes }, reply) {
      hasRest = await drop(Codes, reply)
    },
  }
  return async (
    prepare: (book: (request: Omit<Request, 'TaskID'>) => Promise<boolean>) => Promise<unknown>,
    removal?: Removal,
  ): Promise<boolean> => {
    const isBooked = await submit(
      booking,
      TaskID,
      (book) => prepare((request) => book({ ...request, TaskID } as Request)),
      removal,
    )
    if (isBooked && hasRest) toast.bad(restIsLeft)
    return isBooked && !hasRest
  }
}
