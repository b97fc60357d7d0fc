import { storage } from '@/platform/storage'
import { SetAuthHost } from '@/store'

/** Restores the company's own authentication server, if one was entered on this device. */
export function loadAuthHost(): string {
  const host = storage.get<string>('AuthHost') ?? ''
  if (host) SetAuthHost(host)
  return host
}
