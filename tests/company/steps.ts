import type { App } from '../harness'

/** Some buttons carry an icon before their name. */
export const button = ({ front }: App, name: string) => front.getByRole('button', { name })
