import type { Path, Reply, Request } from '../../src/records'
import { secondCompany } from '../company/secondCompany'
import { staff } from '../company/staff'
import { terminalOperation } from '../operations'
import { newWorld } from '../world'

/** For unit tests: a query for all times and organisations. */
export const anyTime = { BillSTime: '', BillETime: '', StoreID: '' }

/** For unit tests: a new world, and calls to its terminal server from any device. */
export function testServers() {
  const world = newWorld()
  const on =
    (device: string, member = staff(world)[0]) =>
    <P extends Path>(path: P, request: Request<P>) =>
      terminalOperation(path)?.(request, { world, device, origin: '', member }) as Reply<P>
  return { world, on }
}

/** For unit tests: a company that is divided into organisations, and calls by its members' accounts. */
export function dividedCompany() {
  const world = secondCompany(newWorld())
  const as =
    (account: string) =>
    <P extends Path>(path: P, request: Request<P>) => {
      const member = staff(world).find(({ Account }) => Account === `jituan-${account}`)
      if (!member) throw new Error(`There is no ${account}`)
      const context = { world, device: '', origin: '', member }
      return terminalOperation(path)?.(request, context) as Reply<P>
    }
  return { world, as }
}
