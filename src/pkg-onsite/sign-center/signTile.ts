import { recordOf, textOf } from '@/services/format/record.ts'
import { defaultTileIconUrl } from '@/services/tables/tileIcons.ts'
import { buildSignTileModel } from '@/services/tables/tileModel.ts'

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

/** The check-in icon that goes with the microsite's template. */
export const signTileIcon = ({ templateId, cmsThemeJson }: Visuals) =>
  defaultTileIconUrl(
    { model: buildSignTileModel() },
    textOf(templateId) || undefined,
    textOf(recordOf(cmsThemeJson).iconSetKey),
  )
