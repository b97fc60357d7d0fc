import type { App } from 'vue'
import ActionSheet from './ActionSheet.vue'
import ScreenPopup from './ScreenPopup.vue'

/** The parts of the framework that every page may use by their tags. */
export const screenComponents = {
  install: (app: App) =>
    void app.component('ActionSheet', ActionSheet).component('ScreenPopup', ScreenPopup),
}

declare module 'vue' {
  interface GlobalComponents {
    ActionSheet: typeof ActionSheet
    ScreenPopup: typeof ScreenPopup
  }
}
