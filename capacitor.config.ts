import type { CapacitorConfig } from '@capacitor/cli'

const config: CapacitorConfig = {
  appId: 'com.corvane.app',
  appName: 'Corvane协同',
  webDir: 'dist',
  android: {
    // Some companies run their own servers with plain HTTP.
    allowMixedContent: true,
  },
  plugins: {
    // Send requests natively, so that servers don't have to allow the app's origin.
    CapacitorHttp: { enabled: true },
    // On iOS, this plugin keeps the app above an open keyboard. No code has to call it.
    Keyboard: { resize: 'native' },
    // Keep the splash screen until the first page has been rendered.
    SplashScreen: { launchAutoHide: false },
    // Only replaces the app's resources on request (src/platform/resources.ts), and contacts no server.
    CapacitorUpdater: {
      autoUpdate: false,
      updateUrl: '',
      channelUrl: '',
      statsUrl: '',
      // Slow handhelds take a while to start a package for the first time.
      appReadyTimeout: 20_000,
    },
    CapacitorSQLite: {
      // Encryption isn't used, and preparing it fails if the system's key store is damaged.
      androidIsEncryption: false,
      // Not in backups: a second phone with a copy of unsubmitted tasks could submit them again.
      iosDatabaseLocation: 'Library/CapacitorDatabase',
    },
  },
}

export default config
