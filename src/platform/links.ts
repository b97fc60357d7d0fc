import { Browser } from '@capacitor/browser'
import { Capacitor } from '@capacitor/core'

/** Ways out of the app. Only web addresses are opened, and new versions in the phone's store. */
interface Links {
  /** Opens the system's browser, or its store. */
  openBrowser(address: string): void
  /** Opens a window over the app, which the user closes to return. */
  openWindow(address: string): void
  /** Passes the number to the phone's dialler. */
  call(number: string): void
}

/** Whether a text is a web address. Scripts or files must never be opened as third-party pages or videos. */
export function isWebAddress(text: unknown): text is string {
  try {
    return ['http:', 'https:'].includes(new URL(text as string).protocol)
  } catch {
    return false
  }
}

/** Whether the system can open an address. iPhones load new versions from addresses of their own. */
export const isExternalAddress = (text: string) =>
  isWebAddress(text) || /^(itms-services|itms-appss?|market):/i.test(text)

/**
 * Whether every frame can call the phone's functions, as in old Android web views. They must not show
 * third-party pages. In newer ones, the app has a port of its own, which takes listeners.
 */
export function framesReachPhone(): boolean {
  const { androidBridge } = window as { androidBridge?: Partial<EventTarget> }
  return !!androidBridge && !androidBridge.addEventListener
}

const call = (number: string) => {
  location.href = `tel:${number.replace(/[^\d+]/g, '')}`
}

const browser: Links = {
  openBrowser: (url) => void (isExternalAddress(url) && window.open(url, '_blank', 'noopener')),
  openWindow: (url) => browser.openBrowser(url),
  call,
}

const phone: Links = {
  // The native shell passes new windows on to the system.
  openBrowser: (url) => void (isExternalAddress(url) && window.open(url, '_blank')),
  // On iOS, other styles open an invisible window.
  openWindow: (url) =>
    void (isWebAddress(url) && Browser.open({ url, presentationStyle: 'popover' })),
  call,
}

export const links = Capacitor.isNativePlatform() ? phone : browser
