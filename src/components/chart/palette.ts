/** Colours of slices and series, in order: the app's blue, followed by matching tones. */
const tones = [
  'var(--action)',
  '#14a38f',
  '#f0a030',
  '#7c6bdc',
  '#62a8f5',
  '#d9668a',
  '#8c99ab',
  '#9fb53a',
]

export const colourOf = (index: number) => tones[index % tones.length]
