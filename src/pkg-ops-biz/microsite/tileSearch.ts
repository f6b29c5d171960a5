import type { CmsTile, TileTree } from '../tiles/tile.ts'
import { tileKindBadge } from '../tiles/tileKinds.ts'

interface TileRow {
  tile: CmsTile
  /** 0 at the top */
  depth: number
}

function textOfTile(tile: CmsTile) {
  const { label, shortLabel } = tileKindBadge(tile)
  return [tile.title, tile.titleEn, tile.url, label, shortLabel].join(' ').toLowerCase()
}

/** What a search leaves of the tiles, as the grid and as the list to put in order show them. */
export function searchTiles({ top, childrenOf }: TileTree, keyword: string) {
  const wanted = keyword.trim().toLowerCase()
  const fits = (tile: CmsTile) => textOfTile(tile).includes(wanted)
  const groups = top
    .map((parent) => ({
      parent,
      children: childrenOf(parent).filter((child) => fits(parent) || fits(child)),
    }))
    .filter(({ children }) => children.length)
  const tileRows = (tiles: CmsTile[], depth: number): TileRow[] =>
    tiles.flatMap((tile) => [{ tile, depth }, ...tileRows(childrenOf(tile), depth + 1)])
  return {
    /** At the top */
    grid: top.filter((tile) => fits(tile) || groups.some(({ parent }) => parent === tile)),
    groups,
    childCount: groups.reduce((count, { children }) => count + children.length, 0),
    rows: tileRows(top, 0).filter(({ tile }) => fits(tile)),
  }
}
