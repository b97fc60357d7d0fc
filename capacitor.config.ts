import type { CapacitorConfig } from '@capacitor/cli'

const config: CapacitorConfig = {
  appId: 'com.corvane.app',
  appName: 'Corvane协同',
  webDir: 'dist',
  android: {
    // Companies run servers of their own, and some speak plain HTTP.
    allowMixedContent: true,
  },
  plugins: {
    // Native requests, so that no server has to allow the origin of the app.
    CapacitorHttp: { enabled: true },
    // The start screen stays until the first page has drawn.
    SplashScreen: { launchAutoHide: false },
    // It exchanges the app's resources when told to (src/platform/resources.ts), and talks to nobody.
    CapacitorUpdater: {
      autoUpdate: false,
      updateUrl: '',
      channelUrl: '',
      statsUrl: '',
      // Slow handhelds take their time for the first start of a package.
      appReadyTimeout: 20_000,
    },
    CapacitorSQLite: {
      // Encryption is not used, and preparing it fails where the system's key store is damaged.
      androidIsEncryption: false,
      // Not in backups: a second phone with a copy of the unsubmitted tasks could submit them again.
      iosDatabaseLocation: 'Library/CapacitorDatabase',
    },
  },
}

export default config
