import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { readFirst } from './buildFiles.ts'

/** The text of the QR or bar code in the picture; empty when there is none. */
export async function readCode(picture: ImageData): Promise<string> {
  reader ??= nativeReader().then((native) => native ?? ownReader())
  reader.catch(() => (reader = undefined)) // its script didn't arrive: the next try loads it again
  return (await reader)(picture)
}

type Reader = (picture: ImageData) => Promise<string>
let reader: Promise<Reader> | undefined

interface Detector {
  detect: (picture: ImageData) => Promise<{ rawValue: string }[]>
}
declare const BarcodeDetector:
  { new (options: { formats: string[] }): Detector; getSupportedFormats: () => Promise<string[]> } | undefined

const nativeFormats = 'qr_code code_128 code_39 code_93 codabar ean_13 ean_8 itf upc_a upc_e'.split(' ')

/** Many phones have the interface without the service behind it: it must have read a picture. */
async function nativeReader(): Promise<Reader | undefined> {
  try {
    const known = await BarcodeDetector!.getSupportedFormats()
    if (!nativeFormats.every((format) => known.includes(format))) return undefined
    const detector = new BarcodeDetector!({ formats: nativeFormats })
    await detector.detect(new ImageData(8, 8))
    return async (picture) => (await detector.detect(picture))[0]?.rawValue ?? ''
  } catch {
    return undefined
  }
}

async function ownReader(): Promise<Reader> {
  const { prepareZXingModule, readBarcodes } = await import('zxing-wasm/reader')
  await readFirst(wasm)
  // Unless told, it fetches this file from a foreign host
  await prepareZXingModule({ overrides: { locateFile: () => wasm }, fireImmediately: true })
  return async (picture) => {
    const [code] = await readBarcodes(picture, {
      formats: ['QRCode', 'Code128', 'Code39', 'Code93', 'Codabar', 'EANUPC', 'ITF'],
      maxNumberOfSymbols: 1,
      textMode: 'Plain',
    })
    return code?.text ?? ''
  }
}
