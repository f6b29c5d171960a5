/*
 * Feeds readCodes four boxes through a stubbed BarcodeDetector and checks their order, trimming
 * and middle flag, without loading the wasm reader.
 */
import { expect, test, vi } from 'vitest'
import { readCodes } from './codeReader.ts'

test("the browser's own reader names the code in the middle first, however small another one is", async () => {
  const picture = { width: 1080, height: 820 } as ImageData
  const found = [
    { rawValue: 'hangs at the edge', boundingBox: new DOMRect(900, 300, 60, 60) },
    { rawValue: ' ', boundingBox: new DOMRect(530, 400, 20, 20) },
    {
      rawValue: 'small, nearer than the centre of the large one',
      boundingBox: new DOMRect(600, 400, 40, 40),
    },
    { rawValue: ' held up ', boundingBox: new DOMRect(150, 200, 400, 400) },
  ]
  // Both stubs must stand before the first call, since the reader chosen then is kept.
  vi.stubGlobal('ImageData', Object)
  vi.stubGlobal(
    'BarcodeDetector',
    class {
      static getSupportedFormats = async () =>
        'qr_code code_128 code_39 code_93 codabar ean_13 ean_8 itf upc_a upc_e'.split(' ')
      detect = async (of: ImageData) => (of === picture ? found : [])
    },
  )
  // The middle is (540, 410) and the aim 820 / 8 = 102.5: the distances are 0, 60 and 360, and the
  // blank text is dropped.
  expect(await readCodes(picture)).toEqual([
    { text: 'held up', inMiddle: true },
    { text: 'small, nearer than the centre of the large one', inMiddle: true },
    { text: 'hangs at the edge', inMiddle: false },
  ])
})
