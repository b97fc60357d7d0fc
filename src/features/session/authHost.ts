import { storage } from '@/platform/storage'
import { SetAuthHost } from '@/store'

/** The authentication server of a company that has its own, if it was entered on this device. */
export function loadAuthHost(): string {
  const host = storage.get<string>('AuthHost') ?? ''
  if (host) SetAuthHost(host)
  return host
}
