import { type Component, markRaw } from 'vue'
import { frontPage } from './pageStack'

/** A view laid over a page. */
export interface OpenView {
  id: number
  view: Component
  props: object
  close(result?: unknown): void
}

let count = 0

/**
 * Lays a view over the page in front. It ends with the event `close`, whose payload is the result;
 * with Back or with its page there is none. While other pages lie above, it waits there.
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
