import { bridge } from './bridge.ts'
import { openFile } from './files.ts'

/** The picture behind a data URL or an object URL. */
export const readPicture = async (url: string) => (await fetch(url)).blob()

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
