import type { InjectionKey, Ref } from 'vue'

/** What a scanning screen says of the next scan. It stays in sight, above what is scrolled. */
export const tipAbove: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('tip')
