import type { CapacitorConfig } from '@capacitor/cli'

const config: CapacitorConfig = {
  appId: 'com.corvane.app',
  appName: 'Corvane协同',
  webDir: 'dist',
  android: {
    adjustMarginsForEdgeToEdge: 'auto',
    // Companies run servers of their own, and some speak plain HTTP.
    allowMixedContent: true,
  },
  plugins: {
    // Native requests, so that no server has to allow the origin of the app.
    CapacitorHttp: { enabled: true },
    // The start screen stays until the first page has drawn.
    SplashScreen: { launchAutoHide: false },
  },
}

export default config
