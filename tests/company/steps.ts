import type { App } from '../harness'

export { answer } from '../inCollect/steps'

/** Some buttons carry an icon before their name. */
export const button = ({ front }: App, name: string) => front.getByRole('button', { name })

export const card = ({ front }: App, name: string) =>
  front.getByRole('article').filter({ hasText: name })

/** Chooses what to do with a record. */
export const choose = ({ page }: App, name: string) =>
  page.getByRole('dialog').getByRole('button', { name }).click()
