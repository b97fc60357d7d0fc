import type { InjectionKey, Ref } from 'vue'

/** Where a scanning screen says what the next scan does: in sight, above what is scrolled. */
export const tipAbove: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('tip')
