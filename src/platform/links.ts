import { Browser } from '@capacitor/browser'
import { Capacitor } from '@capacitor/core'

/** Ways out of the app. Only web addresses open. */
interface Links {
  /** In the system's browser. */
  openBrowser(address: string): void
  /** In a window over the app, which the user closes to come back. */
  openWindow(address: string): void
  /** Hands the number to the phone's dialler. */
  call(number: string): void
}

/** Pages and videos of others are opened by a web address only, never by a script or a file. */
export function isWebAddress(text: unknown): text is string {
  try {
    return ['http:', 'https:'].includes(new URL(text as string).protocol)
  } catch {
    return false
  }
}

/**
 * Old Android web views let every frame call the phone's functions: pages of others must not be
 * shown in one there. Newer ones give the app a port of its own, which takes listeners.
 */
export function framesReachPhone(): boolean {
  const { androidBridge } = window as { androidBridge?: Partial<EventTarget> }
  return !!androidBridge && !androidBridge.addEventListener
}

const call = (number: string) => {
  location.href = `tel:${number.replace(/[^\d+]/g, '')}`
}

const browser: Links = {
  openBrowser: (url) => void (isWebAddress(url) && window.open(url, '_blank', 'noopener')),
  openWindow: (url) => browser.openBrowser(url),
  call,
}

const phone: Links = {
  // The shell hands a new window to the system.
  openBrowser: (url) => void (isWebAddress(url) && window.open(url, '_blank')),
  openWindow: (url) => void (isWebAddress(url) && Browser.open({ url })),
  call,
}

export const links = Capacitor.isNativePlatform() ? phone : browser
