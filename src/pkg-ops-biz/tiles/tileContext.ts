import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { getActivity } from '@/services/api/activities.ts'
import { findAllSysTemplates } from '@/services/api/microsite.ts'
import { rowsOf, textOf, type Row } from '@/services/format/record.ts'
import type { At } from '@/services/request.ts'
import { iconLibraryFor, type TileIcon } from '@/services/tables/tileIcons.ts'
import { templateIdOf, themeKeyOf } from './themes.ts'
import { displayTitle, nextPaixuOf, readTiles, treeOf, type CmsTile } from './tile.ts'

/** What a tile is edited with: the site around it. */
export interface TileContext {
  activityId: string
  templateId: string
  themeKey: string
  icons: TileIcon[]
  /** Where it may lie below */
  parents: { id: string; title: string }[]
  /** Those that have tiles below them can't go below another */
  parentIds: string[]
  nextPaixu: number
}

export const readTemplates = async (appid: string, at: At) =>
  rowsOf((await findAllSysTemplates({ primaryTheme: true, ...(appid && { appid }) }, at)).result)

export function tileContextOf(
  activityId: string,
  site: Row,
  tiles: CmsTile[],
  templates: Row[],
): TileContext {
  const templateId = templateIdOf(site)
  const template = templates.find(({ templateCode }) => textOf(templateCode) === templateId)
  const { top, childrenOf } = treeOf(tiles)
  return {
    activityId,
    templateId,
    themeKey: themeKeyOf(site),
    nextPaixu: nextPaixuOf(tiles),
    icons: iconLibraryFor(template?.iconLibrary, templateId),
    parents: top.map((tile) => ({ id: tile.id, title: displayTitle(tile) })),
    parentIds: tiles.filter((tile) => childrenOf(tile).length).map(({ id }) => id),
  }
}

let handedOn: TileContext | undefined

/** Without a tile: for a new one. */
export function openTileEditor(context: TileContext, tile?: CmsTile) {
  handedOn = context
  push(addressOf('pkg-ops-biz/microsite/cms-editor', { activityId: context.activityId, id: tile?.id }))
}

/** What the microsite's page handed on, once; after a reload of the app it is read anew. */
export async function readTileContext(activityId: string, appid: string): Promise<TileContext> {
  const handed = handedOn
  handedOn = undefined
  if (handed?.activityId === activityId) return handed
  const [{ activity, data }, tiles, templates] = await Promise.all([
    getActivity(activityId, appid),
    readTiles(activityId, appid),
    readTemplates(appid, appid).catch(() => []),
  ])
  return tileContextOf(activityId, activity ?? data ?? {}, tiles, templates)
}
