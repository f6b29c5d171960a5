import type { Tone } from '@/components/kit/tone.ts'
import { tileModelLabel } from '@/services/tables/tileModules.ts'

/** What a tap on a tile does, in the order in which kinds are offered. */
const kinds = {
  model: { label: '内置模块', shortLabel: '模块', tone: 'info' },
  poster: { label: '海报长图', shortLabel: '长图', tone: 'warn' },
  pdf: { label: 'PDF 文档', shortLabel: 'PDF', tone: 'danger' },
  url: { label: '外部链接', shortLabel: '外链', tone: 'ok' },
  tel: { label: '一键拨号', shortLabel: '拨号', tone: 'ok' },
  content: { label: '图文内容', shortLabel: '图文', tone: 'slate' },
} satisfies Record<string, { label: string; shortLabel: string; tone: Tone }>

export type TileKind = keyof typeof kinds

export const tileKindOptions = (Object.keys(kinds) as TileKind[]).map((value) => ({
  value,
  label: kinds[value].label,
}))

/** Around the picture of a poster, which attendees see at once */
export const POSTER_CLASS = 'cms-poster-direct-view'

interface Stored {
  url: string
  model: string
  content: string
}

/** Records don't name their kind: the fields that are filled tell it, an address first. */
export function detectTileKind({ url, model, content }: Stored): TileKind {
  const address = url.trim()
  if (/^tel:/i.test(address)) return 'tel'
  if (/\.pdf(\?|$)/i.test(address)) return 'pdf'
  if (/\.(png|jpe?g|webp|gif)(\?|$)/i.test(address) || content.includes(POSTER_CLASS)) return 'poster'
  if (address) return 'url'
  return model.trim() ? 'model' : 'content'
}

export function tileKindBadge(tile: Stored) {
  const type = detectTileKind(tile)
  return { type, ...kinds[type], ...(type === 'model' && { label: tileModelLabel(tile.model) }) }
}
