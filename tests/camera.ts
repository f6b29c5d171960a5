import type { Page } from '@playwright/test'
import { readFileSync } from 'node:fs'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'

const wasm = readFileSync('node_modules/zxing-wasm/dist/writer/zxing_writer.wasm')
prepareZXingModule({ overrides: { wasmBinary: wasm.buffer as ArrayBuffer } })

/** Gives the page a camera before it loads; `holdUp` puts a code in front of it, `hang` a smaller one behind. */
export const giveCamera = (page: Page) =>
  page.addInitScript(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
    const scene = Object.assign(canvas.getContext('2d')!, { fillStyle: '#ddd' })
    const [heldUp, hung] = [new Image(), new Image()]
    setInterval(() => {
      scene.fillRect(0, 0, 640, 480)
      if (hung.width) scene.drawImage(hung, 540, 60, 70, 70)
      if (heldUp.width) scene.drawImage(heldUp, 320 - heldUp.width / 2, 240 - heldUp.height / 2)
    }, 100)
    navigator.mediaDevices.getUserMedia = async () => canvas.captureStream(10)
    Object.assign(globalThis, { heldUp, hung })
  })

type Format = 'QRCode' | 'Code128'

async function draw(text: string, format: Format) {
  const { svg, image, error } = await writeBarcode(text, { format, scale: 3 })
  if (error) throw new Error(error)
  return { svg, image: image! }
}

/** A code as a picture of the album, to be chosen as a file. */
export async function pictureOf(text: string) {
  const { image } = await draw(text, 'QRCode')
  return { name: 'code.png', mimeType: 'image/png', buffer: Buffer.from(await image.arrayBuffer()) }
}

async function show(page: Page, place: 'heldUp' | 'hung', text: string, format: Format) {
  const src = text && `data:image/svg+xml,${encodeURIComponent((await draw(text, format)).svg)}`
  await page.evaluate(([place, src]) => Object.assign(Object(globalThis)[place!], { src }), [place, src])
}

/** Without a text, nothing is held up any more. */
export const holdUp = (page: Page, text = '', format: Format = 'QRCode') => show(page, 'heldUp', text, format)
export const hang = (page: Page, text: string) => show(page, 'hung', text, 'QRCode')
