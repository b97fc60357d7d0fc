/** The keyboard takes its room from the page; the field that it writes to stays in sight. */
export function keepFieldInSight() {
  let height = innerHeight
  addEventListener('resize', () => {
    const field = document.activeElement
    if (innerHeight < height && field?.matches('input, textarea'))
      field.scrollIntoView({ block: 'center' })
    height = innerHeight
  })
}
