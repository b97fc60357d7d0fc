import type { App } from '../harness'

/** Opens a chooser by its placeholder, and chooses the first row with this name. */
export async function chooseOnPage(app: App, placeholder: string, name: string) {
  await app.front.getByPlaceholder(placeholder, { exact: true }).click()
  await app.front.getByRole('radio', { name }).first().click()
}
