import type { Page } from '@playwright/test'
import { readFileSync } from 'node:fs'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'

const wasm = readFileSync('node_modules/zxing-wasm/dist/writer/zxing_writer.wasm')
prepareZXingModule({ overrides: { wasmBinary: wasm.buffer as ArrayBuffer } })

/** Gives the page a camera before it loads; `holdUp` puts a code in front of it. */
export const giveCamera = (page: Page) =>
  page.addInitScript(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
    const scene = Object.assign(canvas.getContext('2d')!, { fillStyle: '#ddd' })
    const picture = new Image()
    setInterval(() => {
      scene.fillRect(0, 0, 640, 480)
      if (picture.width) scene.drawImage(picture, 320 - picture.width / 2, 240 - picture.height / 2)
    }, 100)
    navigator.mediaDevices.getUserMedia = async () => canvas.captureStream(10)
    Object.assign(globalThis, { picture })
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

export async function holdUp(page: Page, text: string, format: Format = 'QRCode') {
  const { svg } = await draw(text, format)
  await page.evaluate(
    (src) => {
      Object.assign((globalThis as unknown as { picture: HTMLImageElement }).picture, { src })
    },
    `data:image/svg+xml,${encodeURIComponent(svg)}`,
  )
}
