import { type Component, markRaw } from 'vue'
import { frontPage } from './pageStack'

/** A component that is shown over a page, such as a dialog. */
export interface OpenView {
  id: number
  view: Component
  props: object
  close(result?: unknown): void
}

let count = 0

/**
 * Shows a component over the front page until it emits `close`, and returns the payload; undefined if Back or
 * the end of the page closes it. It stays on its page while others cover that.
 */
export function showView<Result>(view: Component, props: object): Promise<Result | undefined> {
  const page = frontPage.value
  if (!page) return Promise.resolve(undefined)
  return new Promise((resolve) => {
    const open: OpenView = {
      id: ++count,
      view: markRaw(view),
      props,
      close(result) {
        const position = page.views.indexOf(open)
        if (position >= 0) page.views.splice(position, 1)
        resolve(result as Result)
      },
    }
    page.views.push(open)
  })
}
