import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import wasmUrl from 'zxing-wasm/reader/zxing_reader.wasm?url'

// The library needs it, and the page's polyfills don't apply to workers.
if (typeof globalThis === 'undefined') Object.assign(self, { globalThis: self })

prepareZXingModule({ overrides: { locateFile: () => wasmUrl } })

addEventListener('message', async ({ data: picture }: MessageEvent<ImageData>) => {
  try {
    const [code] = await readBarcodes(picture, {
      tryHarder: false,
      tryInvert: false,
      maxNumberOfSymbols: 1,
    })
    postMessage([code?.text])
  } catch (error) {
    // The library's file may have been lost on the way.
    postMessage([undefined, String(error)])
  }
})
