import type { InjectionKey, Ref } from 'vue'

/** Height of the buttons at the bottom of a page, in pixels. */
export const footHeight: InjectionKey<Readonly<Ref<number>>> = Symbol('foot height')
