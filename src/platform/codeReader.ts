import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { readFirst } from './buildFiles.ts'

export interface SeenCode {
  text: string
  /** In the middle, as far as anybody aims */
  inMiddle: boolean
}

const AIM = 1 / 8 // of the picture's shorter side: as far beside its middle a code still counts as held up there

/** The QR and bar codes in the picture, the one nearest to its middle first. */
export async function readCodes(picture: ImageData): Promise<SeenCode[]> {
  reader ??= nativeReader().then((native) => native ?? ownReader())
  reader.catch(() => (reader = undefined)) // its script didn't arrive: the next try loads it again
  const codes = await (await reader)(picture)
  return codes
    .map(({ text, box }) => ({ text: text.trim(), distance: distanceToMiddle(box, picture) }))
    .filter(({ text }) => text)
    .sort((a, b) => a.distance - b.distance)
    .map(({ text, distance }) => ({
      text,
      inMiddle: distance <= AIM * Math.min(picture.width, picture.height),
    }))
}

type Box = Pick<DOMRectReadOnly, 'left' | 'right' | 'top' | 'bottom'>
type Reader = (picture: ImageData) => Promise<{ text: string; box: Box }[]>
let reader: Promise<Reader> | undefined

/** None where the code covers the middle: a large one counts before a small one beside it. */
function distanceToMiddle({ left, right, top, bottom }: Box, { width, height }: ImageData) {
  const beyond = (from: number, to: number, middle: number) => Math.max(from - middle, 0, middle - to)
  return Math.hypot(beyond(left, right, width / 2), beyond(top, bottom, height / 2))
}

interface Detector {
  detect: (picture: ImageData) => Promise<{ rawValue: string; boundingBox: Box }[]>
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
    return async (picture) => {
      const codes = await detector.detect(picture)
      return codes.map(({ rawValue, boundingBox }) => ({ text: rawValue, box: boundingBox }))
    }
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
    const codes = await readBarcodes(picture, {
      formats: ['QRCode', 'Code128', 'Code39', 'Code93', 'Codabar', 'EANUPC', 'ITF'],
      textMode: 'Plain',
    })
    return codes.map(({ text, position }) => ({ text, box: boxOf(Object.values(position)) }))
  }
}

function boxOf(corners: { x: number; y: number }[]): Box {
  const [xs, ys] = [corners.map(({ x }) => x), corners.map(({ y }) => y)]
  return { left: Math.min(...xs), right: Math.max(...xs), top: Math.min(...ys), bottom: Math.max(...ys) }
}
