const WIDTH = 310
const MARGIN = 5
const CODE = WIDTH - 2 * MARGIN
const LINE = 20
/** Pixels of the file per pixel of the drawing. */
const SCALE = 2

/** Draws a code with a caption above it. Returns the picture as a data URL. */
export async function codePicture(content: string, caption: string): Promise<string> {
  const { toCanvas } = await import('qrcode')
  const code = document.createElement('canvas')
  await toCanvas(code, content, { width: CODE * SCALE, margin: 2 })
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d') as CanvasRenderingContext2D
  const font = '14px sans-serif'
  context.font = font
  const lines = wrapped(caption, (text) => context.measureText(text).width <= CODE)
  const top = 45 + (lines.length - 1) * LINE

  canvas.width = WIDTH * SCALE
  canvas.height = (top + CODE + MARGIN) * SCALE
  context.scale(SCALE, SCALE)
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  // Set the font again, as resizing a canvas resets it.
  context.font = font
  context.fillStyle = '#0081ff'
  lines.forEach((line, index) => void context.fillText(line, MARGIN, 30 + index * LINE))
  context.drawImage(code, MARGIN, top, CODE, CODE)
  return canvas.toDataURL('image/jpeg', 1)
}

function wrapped(text: string, fits: (line: string) => boolean): string[] {
  const lines = ['']
  for (const character of text) {
    const longer = lines[lines.length - 1] + character
    if (fits(longer)) lines[lines.length - 1] = longer
    else lines.push(character)
  }
  return lines
}
