import type { App } from '../harness'

/** Also matches a part of the name, as some buttons have an icon before it. */
export const buttonWith = ({ front }: App, name: string) => front.getByRole('button', { name })
