import type { App } from 'vue'
import ScreenPopup from './ScreenPopup.vue'

/** Registers the components of the framework that every page may use by their tags. */
export const screenComponents = {
  install: (app: App) => void app.component('ScreenPopup', ScreenPopup),
}

declare module 'vue' {
  interface GlobalComponents {
    ScreenPopup: typeof ScreenPopup
  }
}
