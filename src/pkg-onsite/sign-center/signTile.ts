import { ossBaseUrl } from '@/services/settings.ts'
import { templateKind } from '@/services/tables/tiles.ts'

/** Under the tile fit six characters. Absent: the whole conference. */
export function signTileTitle(place?: { name: string }): string {
  if (!place) return '会议签到'
  const name = place.name.trim()
  if (!name) return '分会场签到'
  return name.includes('签到') ? name.slice(0, 6) : `${name.slice(0, 4)}签到`
}

export interface Visuals {
  templateId?: unknown
  /** A JSON text, or the record itself */
  cmsThemeJson?: unknown
}

function iconSetOf({ cmsThemeJson }: Visuals): string {
  try {
    const theme = typeof cmsThemeJson === 'string' ? JSON.parse(cmsThemeJson) : cmsThemeJson
    return String(Object(theme).iconSetKey ?? '')
  } catch {
    return ''
  }
}

/** Some colour sets share their pictures. */
const sharedSets: Record<string, string> = { rose: 'zhusha', crimson: 'zhusha', graphite: 'slate' }

/** The check-in icon that goes with the microsite's template. */
export function signTileIcon(visuals: Visuals): string {
  const kind = templateKind(String(visuals.templateId ?? '1'))
  if (kind === 'template11') return `${ossBaseUrl}/20261009/cms-template-11-icon-check-in-v1.svg`
  if (kind === 'linear') return `${ossBaseUrl}/20261108/cms-white-duotone-sign.png`
  const set = iconSetOf(visuals) || 'rose'
  return `${ossBaseUrl}/20260901/cms-demo-${sharedSets[set] ?? set}-icon-signin.png`
}
