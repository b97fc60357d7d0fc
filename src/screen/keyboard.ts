import { ref } from 'vue'

/** Keeps the focused field in sight when the keyboard takes room from the page. */
export function keepFieldInSight() {
  let height = innerHeight
  addEventListener('resize', () => {
    const field = document.activeElement
    if (innerHeight < height && field?.matches('input, textarea'))
      field.scrollIntoView({ block: 'center' })
    height = innerHeight
  })
}

/** Makes taps beside a field close the keyboard on iPhones, too, which ignore taps that nothing listens to. */
export const closeKeyboardOnTaps = () =>
  document.querySelector('#app')?.addEventListener('click', () => {})

/** Takes the focus from the field that has it, which also closes the keyboard. */
export const leaveField = () => (document.activeElement as HTMLElement | null)?.blur?.()

/** Whether somebody navigates with Tab. Other keys don't count, as scanners type, too. */
export const isByKeys = ref(false)

/** Keeps `isByKeys` up to date, and marks the document for `theme.css`. */
export function markTabKeyUse() {
  const mark = (now: boolean) => {
    isByKeys.value = now
    document.documentElement.classList.toggle('by-keys', now)
  }
  addEventListener('keydown', ({ key }) => key === 'Tab' && mark(true), true)
  addEventListener('pointerdown', () => mark(false), true)
}
