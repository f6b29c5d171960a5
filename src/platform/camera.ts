import { readCodes } from './codeReader.ts'

/**
 * Milliseconds out of sight until a code is shown once more. For one behind a badge they begin when that has gone: the
 * camera takes a second to see it sharply again.
 */
const AGAIN = 1500
const MOVED = 400 // ms in which the code that is held up may only have moved, before another one counts
const REST = 60 // ms between two looks, for the rest of the page

const troubles: Record<string, string> = {
  NotAllowedError: '未获得摄像头权限，请在系统设置中允许',
  NotFoundError: '未找到可用的摄像头',
  NotReadableError: '摄像头正被其他应用占用',
}

/**
 * Shows the back camera in the element and reports each code that is held up to it, until the signal ends it.
 * Throws in words for the user when camera or reader are missing.
 */
export async function watchForCodes(
  video: HTMLVideoElement,
  onCode: (code: string) => void,
  signal: AbortSignal,
) {
  const stream = await openCamera()
  const close = () => stream.getTracks().forEach((track) => track.stop())
  signal.addEventListener('abort', close)
  if (signal.aborted) return close()
  video.srcObject = stream
  await video.play()
  const newlyHeldUp = trackCodes()
  while (!signal.aborted) {
    const codes = await readCodes(pixels(video, visiblePart(video))).catch(failReading)
    const code = newlyHeldUp(codes, performance.now())
    if (code && !signal.aborted) onCode(code)
    await new Promise((resolve) => setTimeout(resolve, REST))
  }
}

/**
 * Of the codes in sight, nearest to the middle first, the one that is held up: each once, until it was out of sight.
 * What else is there, a poster or the next guest's badge, waits until it has gone.
 */
export function trackCodes() {
  const told = new Map<string, { until: number; behind?: string }>()
  const waits = new Map<string, number>()

  return ([heldUp, ...others]: string[], now: number): string | undefined => {
    for (const [code, { until }] of told) if (now >= until) told.delete(code)
    if (!heldUp) return
    const isNew = !told.has(heldUp) && now >= (waits.get(heldUp) ?? 0)
    if (isNew) told.set(heldUp, { until: now })
    for (const [code, its] of told) {
      if (code === heldUp || others.includes(code)) told.set(code, { until: now + AGAIN })
      else if ((its.behind ??= heldUp) === heldUp) its.until = now + AGAIN
    }
    for (const code of others) waits.set(code, now + MOVED)
    return isNew ? heldUp : undefined
  }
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
  const [code = ''] = await readCodes(pixels(picture, { x: 0, y: 0, width, height })).catch(failReading)
  return code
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
