/** Servers send the same id as a number in one place and as text in another. */
export type Id = string | number | null | undefined

export const isSameId = (a: Id, b: Id) => String(a ?? '') === String(b ?? '')
