import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { SplashScreen } from '@capacitor/splash-screen'
import { version } from '../../package.json'

/** The installed app, as seen by the system. */
interface InstalledApp {
  /** Version of the package from the app store. Its screens may be newer. */
  version(): Promise<string>
  /** Hides the splash screen, once the first page has been rendered. */
  hideSplashScreen(): void
  /** Listens to Android's Back button. */
  onBackKey(handler: () => void): void
  /** Sends the app to the background, as Back does when nothing is left to close. */
  leave(): void
  /** Asks before the browser's tab is closed or reloaded, if that would lose input. */
  guardClosing(hasInput: () => boolean): void
}

const phone: InstalledApp = {
  version: async () => (await App.getInfo()).version,
  hideSplashScreen: () => void SplashScreen.hide(),
  onBackKey: (handler) => void App.addListener('backButton', handler),
  leave: () => void App.minimizeApp(),
  guardClosing: () => {},
}

// In a browser, Back goes through the history, and only the user leaves the page.
const browser: InstalledApp = {
  version: async () => version,
  hideSplashScreen: () => {},
  onBackKey: () => {},
  leave: () => {},
  guardClosing: (hasInput) =>
    addEventListener('beforeunload', (event) => {
      if (!hasInput()) return
      event.preventDefault()
      // For older browsers.
      event.returnValue = true
    }),
}

export const app = {
  ...(Capacitor.isNativePlatform() ? phone : browser),
  /** The channel through which the package reached the phone. */
  channel: 'common',
  restart: () => location.reload(),
}
