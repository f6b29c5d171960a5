import { encode } from 'uqr'
import { pngDataUrl } from './png.ts'

/** The text's QR code as a picture; "" for a text too long for any. */
export function buildQrDataUrl(text: string): string {
  try {
    // Four modules of white around it: codes are saved and shown on dark screens too
    return pngDataUrl(encode(text, { ecc: 'M', border: 4 }).data)
  } catch {
    return ''
  }
}
