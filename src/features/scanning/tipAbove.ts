import type { InjectionKey, Ref } from 'vue'

/** The part of a scanning screen that says what the next scan does, and stays above what is scrolled. */
export const tipAbove: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('tip')
