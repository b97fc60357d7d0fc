import type { Path, Reply, Request } from '../src/records'
import { staff } from './company/staff'
import { terminalOperation } from './operations'
import { newWorld } from './world'

/** For unit tests: a world without faults, and the devices that reach its terminal server. */
export function testServers() {
  const world = newWorld()
  const on =
    (device: string) =>
    <P extends Path>(path: P, request: Request<P>) =>
      terminalOperation(path)?.(request, {
        world,
        device,
        origin: '',
        member: staff(world)[0],
      }) as Reply<P>
  return { world, on }
}
