import type { InjectionKey, Ref } from 'vue'

/** How much of a page the buttons at its bottom take. */
export const footHeight: InjectionKey<Readonly<Ref<number>>> = Symbol('foot height')
