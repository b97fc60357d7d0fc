import type { App } from '../harness'

/** Opens a chooser by the text in its empty field, and takes the first row of a name. */
export async function chooseFrom(app: App, placeholder: string, name: string) {
  await app.front.getByPlaceholder(placeholder, { exact: true }).click()
  await app.front.getByRole('radio', { name }).first().click()
}
