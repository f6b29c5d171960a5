import { readCodes } from './codeReader.ts'
import { trackCodes, type Look } from './codeTracker.ts'
import { topPage, type Page } from './pages.ts'

const REST = 60 // ms between two looks, for the rest of the page

const troubles: Record<string, string> = {
  NotAllowedError: '未获得摄像头权限，请在系统设置中允许',
  NotFoundError: '未找到可用的摄像头',
  NotReadableError: '摄像头正被其他应用占用',
}

/**
 * Shows the back camera in the element and reports what is held up to it, look by look, until the signal ends it.
 * Throws in words for the user when camera or reader are missing.
 */
export async function watchForCodes(
  video: HTMLVideoElement,
  onLook: (look: Look) => void,
  signal: AbortSignal,
) {
  const stream = await openCamera()
  const close = () => stream.getTracks().forEach((track) => track.stop())
  signal.addEventListener('abort', close)
  if (signal.aborted) return close()
  video.srcObject = stream
  await video.play()
  const look = trackerOf(topPage.value!)
  const openedAt = performance.now()
  while (!signal.aborted) {
    const codes = await readCodes(pixels(video, visiblePart(video))).catch(failReading)
    if (signal.aborted) return
    onLook(look(codes, performance.now(), openedAt))
    await new Promise((resolve) => setTimeout(resolve, REST))
  }
}

const trackers = new WeakMap<Page, ReturnType<typeof trackCodes>>()

/** All scanners of a page have one: what another page was told isn't known here. */
function trackerOf(page: Page) {
  const tracker = trackers.get(page) ?? trackCodes()
  trackers.set(page, tracker)
  return tracker
}

const openCamera = async () => {
  try {
    return await navigator.mediaDevices.getUserMedia({
      video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } },
    })
  } catch (cause) {
    // Without https there is no `mediaDevices` at all
    const name = cause instanceof DOMException ? cause.name : ''
    throw new Error(troubles[name] ?? '当前环境无法使用摄像头', { cause })
  }
}

const failReading = (cause: unknown): never => {
  throw new Error('识码组件加载失败，请检查网络', { cause })
}

/** The text of the code in the middle of a picture from the album; empty when there is none. */
export async function readCodeOfPicture(file: Blob): Promise<string> {
  const picture = await createImageBitmap(file).catch(() => undefined)
  if (!picture) return ''
  const { width, height } = picture
  const [code] = await readCodes(pixels(picture, { x: 0, y: 0, width, height })).catch(failReading)
  return code?.text ?? ''
}

// ---------- Pixels ----------

interface Part {
  x: number
  y: number
  width: number
  height: number
}

/** The element cuts off what doesn't fit: a neighbour's code there must not be read. */
function visiblePart({ videoWidth, videoHeight, clientWidth, clientHeight }: HTMLVideoElement): Part {
  const scale = Math.min(videoWidth / clientWidth, videoHeight / clientHeight)
  const width = clientWidth * scale
  const height = clientHeight * scale
  return { x: (videoWidth - width) / 2, y: (videoHeight - height) / 2, width, height }
}

const LARGEST = 2000 // px a side; photos are larger, and slow to read

let canvas: CanvasRenderingContext2D | undefined

function pixels(source: CanvasImageSource, { x, y, width, height }: Part): ImageData {
  canvas ??= document.createElement('canvas').getContext('2d', { willReadFrequently: true })!
  const scale = Math.min(1, LARGEST / Math.max(width, height))
  const [w, h] = [Math.round(width * scale), Math.round(height * scale)]
  Object.assign(canvas.canvas, { width: w, height: h })
  canvas.drawImage(source, x, y, width, height, 0, 0, w, h)
  return canvas.getImageData(0, 0, w, h)
}
