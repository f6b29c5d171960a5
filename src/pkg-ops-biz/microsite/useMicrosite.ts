/*
 * Assembles the microsite page from its parts and exposes them as one reactive object. The site
 * comes first because look, tiles and promotion build on it; the actions are created last, from
 * parts that already exist. Loading fills them together, and later events refresh the tiles alone.
 * The screens of a page reach this state through the shared export.
 */
import { computed, reactive, ref, watch } from 'vue'
import { useLibraryPick } from '@/components/media/useLibraryPick.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useAgendaHint } from '@/components/useAgendaHint.ts'
import { openAgendaImport } from '@/services/agendaHandoff.ts'
import { onPageEvent } from '@/services/pageEvents.ts'
import type { CmsTile } from '../tiles/tile.ts'
import { openTileEditor, tileContextOf } from '../tiles/tileContext.ts'
import { useLook, useLookActions } from './useLook.ts'
import { usePromotion } from './usePromotion.ts'
import { useSite } from './useSite.ts'
import { useSiteSettings } from './useSiteSettings.ts'
import { useTiles } from './useTiles.ts'
import { useVisuals } from './useVisuals.ts'

/** The conference's microsite: its tiles, its look, and what leads to it. */
function useMicrosite() {
  const page = usePage({ start: () => load(), pull: () => load() })

  const library = useLibraryPick(() => page.at)
  const site = useSite(page)
  const look = useLook(page, site)
  // Passed as a function, so the look is read when the tiles need it.
  const tiles = useTiles(page, () => look)
  const promotion = usePromotion(page, site)
  const { reloadHint, ...hint } = useAgendaHint(page)

  async function load() {
    // These start without waiting for the site, as neither request needs its record.
    const others = [look.stored, look.categories].map((part) => part.reload({ quiet: true }))
    const known = site.loaded.reload()
    await Promise.all([known, tiles.list.reload(), ...others])
    // Has to follow the site's record: resolving the base reads baseUrl from it, which would still
    // be missing earlier.
    await promotion.base.reload({ quiet: true })
  }
  // The event may concern another conference, so the id is compared first.
  onPageEvent('microsite:tiles-changed', (activityId) => {
    if (activityId === page.activityId) void tiles.reload()
  })
  // Runs when a reload of the tiles ends, whoever began it, so the hint follows pulls and edits
  // alike.
  watch(
    () => tiles.list.reloading,
    (now) => now || reloadHint(),
  )

  /** Both are known: new tiles take their icons from the site, and their place from the others */
  const ready = computed(() => site.loaded.state === 'filled' && tiles.list.state === 'filled')
  // The context is gathered at the tap, so the editor starts from the current record and tiles.
  // Templates that haven't loaded count as an empty list.
  function edit(tile?: CmsTile) {
    const { stored } = look
    openTileEditor(tileContextOf(page.activityId, site.record, tiles.tiles, stored.value ?? []), tile)
  }

  return reactive({
    page,
    site,
    look,
    tiles,
    promotion,
    hint,
    library,
    ready,
    edit,
    tab: ref<'grid' | 'visual' | 'settings'>('grid'),
    sorting: ref(false),
    /** Offered only to those whom the page of the agenda lets in */
    agendaFiles: computed(() => (page.may('core_schedule:agenda') ? hint.files.value : [])),
    mayEdit: computed(() => page.may('core_site:cms')),
    mayPromote: computed(() => page.may('core_site:promo', 'core_site:edit')),
    visuals: useVisuals(page, site, library),
    settings: useSiteSettings(site, library),
    looks: useLookActions(page, site, look, tiles),
    importAgenda: () => openAgendaImport({ activityId: page.activityId }, hint.files.value),
  })
}

export const microsite = sharedByPage(useMicrosite)
