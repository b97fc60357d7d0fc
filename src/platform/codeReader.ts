import workerUrl from './codeReader.worker?worker&url'

/** In pixels. More of them take time and improve nothing. */
const LONGEST_SIDE = 1280

const canvas = document.createElement('canvas')
let worker: Worker | undefined
let last: Promise<unknown> = Promise.resolve()

/** Returns the text of a QR code or barcode in a picture or video frame; undefined if there is none. */
export function codeInPicture(
  picture: HTMLVideoElement | HTMLImageElement,
): Promise<string | undefined> {
  const reading = last.then(() => decode(pixels(picture)))
  last = reading.catch(() => {})
  return reading
}

// Old web views have no canvas in workers, so the picture is drawn here and only decoded there.
function pixels(picture: HTMLVideoElement | HTMLImageElement): ImageData {
  const isVideo = picture instanceof HTMLVideoElement
  const width = isVideo ? picture.videoWidth : picture.naturalWidth
  const height = isVideo ? picture.videoHeight : picture.naturalHeight
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height))
  canvas.width = width * scale
  canvas.height = height * scale
  const context = canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return context.getImageData(0, 0, canvas.width, canvas.height)
}

function decode({ data, width, height }: ImageData): Promise<string | undefined> {
  // Old web views don't support modules in workers. The built file is a plain script.
  worker ??= new Worker(workerUrl, { type: import.meta.env.DEV ? 'module' : 'classic' })
  const reader = worker
  return new Promise((resolve, reject) => {
    const fail = (message: string) => {
      // The next call starts another one.
      reader.terminate()
      worker = undefined
      reject(new Error(`The code reader failed: ${message}`))
    }
    reader.onmessage = ({ data: [text, failure] }) =>
      failure === undefined ? resolve(text) : fail(failure)
    reader.onerror = ({ message }) => fail(message)
    reader.postMessage({ data, width, height }, [data.buffer])
  })
}
