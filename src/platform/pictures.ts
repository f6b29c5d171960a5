import { bridge } from './bridge.ts'
import { openFile } from './files.ts'

/** The picture behind a data URL or an object URL. */
export const readPicture = async (url: string) => (await fetch(url)).blob()

const LONGEST = 2048 // the small print of a receipt stays legible
const NARROWEST = 1080 // a long screenshot is as wide as the phone that it was made on

/** A photo for a weak network: smaller, and a JPEG. What can't be read, or wouldn't gain, goes as it is. */
export async function shrinkPicture(file: File): Promise<File> {
  if (file.type === 'image/gif') return file // it may move
  try {
    const picture = await createImageBitmap(file)
    const { width, height } = picture
    const [short, long] = [Math.min(width, height), Math.max(width, height)]
    const scale = Math.min(1, Math.max(LONGEST / long, NARROWEST / short))
    const canvas = document.createElement('canvas')
    canvas.width = Math.round(width * scale)
    canvas.height = Math.round(height * scale)
    const pen = canvas.getContext('2d')!
    pen.fillStyle = '#fff' // a JPEG isn't transparent
    pen.fillRect(0, 0, canvas.width, canvas.height)
    pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
    picture.close()
    const small = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', 0.8))
    if (!small || small.size >= file.size) return file
    return new File([small], file.name.replace(/\.\w+$/, '') + '.jpg', { type: small.type })
  } catch {
    return file
  }
}

/** "shared": the user chose what becomes of it; "late": the tap was too long ago, another one is needed. */
type Kept = 'stored' | 'shared' | 'closed' | 'late'

/** An iPhone's browser reaches the album through the share sheet alone; it is the only one with this property. */
const needsShareSheet = 'standalone' in navigator

/** Into the photo album, or among the downloads, which a phone's gallery shows as well. */
export async function savePicture(picture: Blob, name: string): Promise<Kept> {
  const files = [new File([picture], name, { type: picture.type })]
  if (bridge.savePicture) await bridge.savePicture(picture, name)
  else if (needsShareSheet && navigator.canShare?.({ files })) return share(files)
  else await openFile(picture, name)
  return 'stored'
}

async function share(files: File[]): Promise<Kept> {
  try {
    await navigator.share({ files })
    return 'shared'
  } catch (error) {
    const { name } = error as DOMException
    if (name === 'AbortError') return 'closed'
    if (name === 'NotAllowedError') return 'late'
    throw error
  }
}

/** Answers whether the system's page with this app's permissions opened. */
export const openAppSettings = async () =>
  !!bridge.openAppSettings &&
  bridge.openAppSettings().then(
    () => true,
    () => false,
  )
