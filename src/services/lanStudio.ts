import { isOutOfReach, send } from '@/platform/http.ts'
import { readText, removeText, writeText } from '@/platform/storage.ts'

const ADDRESS = 'kzn_mobile_lan_studio_url'

const tidy = (address: string) => address.trim().replace(/\/+$/, '')
/** Typed or written in a code without "http://", an address gets that. */
const withScheme = (address: string) =>
  !address || /^https?:/i.test(address) ? address : `http://${address}`

/** The playback console that this device connects to; empty for none. */
export const readLanStudioUrl = () => readText(ADDRESS).trim()

/** Answers with the address as it is kept. */
export function saveLanStudioUrl(address: string): string {
  const url = withScheme(tidy(address))
  if (url) writeText(ADDRESS, url)
  else removeText(ADDRESS)
  return url
}

type LanStudioState = { ok: false } | { ok: true; hallName: string; stageMode: string }

/** Asks a playback console in the venue's own network what it shows. It gets neither session nor tenant. */
export async function probeLanStudio(address: string): Promise<LanStudioState> {
  const url = tidy(address)
  if (!url) return { ok: false }
  try {
    const { status, body } = await send({
      method: 'GET',
      url: `${url}/api/state`,
      headers: {},
      timeout: 3000,
    })
    if (status !== 200 || !body || typeof body !== 'object' || Array.isArray(body)) return { ok: false }
    const { hallName, placeName, stageMode } = body as Record<string, string | undefined>
    return { ok: true, hallName: hallName || placeName || '播控台', stageMode: stageMode || '' }
  } catch {
    return { ok: false }
  }
}

/** Why no probe can reach this address from here; empty when it may. */
export const lanStudioObstacle = (address: string) =>
  isOutOfReach(address) ? 'https 页面无法直连局域网内的 http 播控台' : ''

/** The page of the console that a pairing code names. */
export const lanPageOfCode = (code: string) => withScheme(code.trim().replace(/^KZN_STAGE:\s*/i, ''))

/** The console's address out of its pairing code. */
export const lanStudioOfCode = (code: string) =>
  lanPageOfCode(code).replace(/(\/lectern|\/chair|\?|#).*$/s, '')
