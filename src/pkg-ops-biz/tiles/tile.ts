import { findCmsByActivity } from '@/services/api/microsite.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { rowsOf, textsOf, type Row } from '@/services/format/record.ts'
import type { At } from '@/services/request.ts'
import { normalizeTileModel } from '@/services/tables/tileModules.ts'
import { sortByPaixu } from '@/services/tables/tiles.ts'

export type CmsTile = ReturnType<typeof toTile>

export const toTile = (row: Row) => ({
  id: normalizeId(row.id),
  pid: normalizeId(row.pid) || '0',
  model: normalizeTileModel(row.model),
  paixu: toNumberOr(row.paixu, 0),
  ...textsOf(row, 'title', 'titleEn', 'mobileIcon', 'url', 'content', 'gradient', 'color'),
})

export async function readTiles(activityId: string, at: At): Promise<CmsTile[]> {
  const { result } = await findCmsByActivity(activityId, at)
  return rowsOf(result).map(toTile)
}

/** Titles may be broken into lines; lists and questions have one. */
export const displayTitle = ({ title }: { title: string }) => title.replace(/\s*[\r\n]+\s*/g, ' ') || '未命名'

/** For a new tile, the last place of all */
export const nextPaixuOf = (tiles: readonly CmsTile[]) => Math.max(0, ...tiles.map(({ paixu }) => paixu)) + 10

export interface TileTree {
  top: CmsTile[]
  childrenOf: (tile: CmsTile) => CmsTile[]
}

/** A tile whose parent is gone stands at the top. Attendees see two levels; older tiles may lie deeper. */
export function treeOf(tiles: readonly CmsTile[]): TileTree {
  const sorted = sortByPaixu(tiles)
  const ids = new Set(tiles.map(({ id }) => id))
  const parentOf = ({ id, pid }: CmsTile) => (ids.has(pid) && pid !== id ? pid : '')
  const below = (id: string) => sorted.filter((tile) => parentOf(tile) === id)
  return { top: below(''), childrenOf: ({ id }) => below(id) }
}
