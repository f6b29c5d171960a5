/*
 * Adds a check-in tile to the conference's microsite, for one venue or, with an empty placeId, for
 * the whole conference. It first looks for a tile of the same venue: if there is one, staff are
 * offered the way to the microsite's settings, otherwise a new tile is built and saved.
 */
import { useAction } from '@/components/useAction.ts'
import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { getActivity } from '@/services/api/activities.ts'
import { listCms, saveCms } from '@/services/api/microsite.ts'
import { hostDialog, toastSuccess } from '@/services/feedback.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { textOf } from '@/services/format/record.ts'
import { buildSignTileModel, isSignTileModel, parseTileSignPlaceId } from '@/services/tables/tileModel.ts'
import { gradientByIndex } from '@/services/tables/tiles.ts'
import { signTileIcon, signTileTitle } from './signTile.ts'
import { useSignCenter } from './useSignCenter.ts'

/** Puts the self check-in onto the conference's microsite. */
export function useSignTile() {
  const { page, venue } = useSignCenter()
  const openMicrosite = () => push(addressOf('pkg-ops-biz/microsite/index', { activityId: page.activityId }))

  const mountSignTile = useAction(
    async (placeId: string) => {
      const { activityId, at } = page
      // Both requests run together, and if either fails nothing is saved.
      const [{ activity, data }, { page: cms }] = await Promise.all([
        getActivity(activityId, at),
        listCms({ activityId, page: 1, limit: 200 }, at),
      ])
      const tiles = cms?.list ?? []
      // Both the kind of tile and its venue must match, so a tile for another venue doesn't block
      // this one.
      const there = tiles.find(
        ({ model }) => isSignTileModel(model) && parseTileSignPlaceId(model) === placeId,
      )
      if (there) return offerMicrosite(textOf(there.title) || '会议签到')

      // An empty placeId passes undefined to the title, while an id that isn't in the list passes
      // a venue with an empty name.
      const title = signTileTitle(
        placeId ? (venue.places.find(({ id }) => id === placeId) ?? { name: '' }) : undefined,
      )
      // The tile goes last: with paixu values 3, 7 and 5 it gets 8, and with no tiles 1. A value
      // that isn't a number counts as 0.
      const tile = {
        title,
        pid: '0',
        activityId,
        mobileIcon: signTileIcon(activity ?? data ?? {}),
        model: buildSignTileModel(placeId),
        gradient: gradientByIndex(tiles.length),
        showScheduleSearch: 0,
        paixu: 1 + Math.max(0, ...tiles.map(({ paixu }) => toNumberOr(paixu, 0))),
        content: '',
        mobileContent: '',
        url: '',
        color: '',
        animate: '',
        longitude: '',
        latitude: '',
        mapImage: '',
      }
      await saveCms(tile, at)
      toastSuccess(`已将「${title}」挂载到九宫格`)
    },
    { failed: '挂载到九宫格失败' },
  )

  // Declining leaves the existing tile and the page as they are.
  async function offerMicrosite(title: string) {
    const question = {
      title: '九宫格已存在签到入口',
      content: `微官网九宫格中已存在「${title}」，是否前往微官网配置页调整排序或外观？`,
      confirmText: '前往微站配置',
    }
    if (await hostDialog.confirm(question)) openMicrosite()
  }

  return { mountSignTile, openMicrosite }
}
