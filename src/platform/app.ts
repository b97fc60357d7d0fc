import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { SplashScreen } from '@capacitor/splash-screen'
import { version } from '../../package.json'

/** The installed app as the system sees it. */
interface InstalledApp {
  /** Of the package from the shop; the screens in it may be newer. */
  version(): Promise<string>
  /** Takes away the start screen, once the first page has drawn. */
  ready(): void
  /** Android's Back. */
  onBackKey(handler: () => void): void
  /** What Back does when nothing is left to close: the app waits in the background. */
  leave(): void
}

const phone: InstalledApp = {
  version: async () => (await App.getInfo()).version,
  ready: () => void SplashScreen.hide(),
  onBackKey: (handler) => void App.addListener('backButton', handler),
  leave: () => void App.minimizeApp(),
}

// A browser's Back goes through its history, and only its user leaves a page.
const browser: InstalledApp = {
  version: async () => version,
  ready: () => {},
  onBackKey: () => {},
  leave: () => {},
}

export const app = {
  ...(Capacitor.isNativePlatform() ? phone : browser),
  /** By which the package reached the phone. */
  channel: 'common',
  restart: () => location.reload(),
}
