/** Servers say the same id here as a number and there as its text. */
export type Id = string | number | null | undefined

export const isSameId = (a: Id, b: Id) => String(a ?? '') === String(b ?? '')
