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

/** Marks the page while somebody moves over it with the Tab key. Scanners type, too, but mean no button. */
export function watchForTab() {
  const { classList } = document.documentElement
  addEventListener('keydown', ({ key }) => key === 'Tab' && classList.add('by-keys'), true)
  addEventListener('pointerdown', () => classList.remove('by-keys'), true)
}
