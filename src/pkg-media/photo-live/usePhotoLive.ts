/*
 * Builds the state of the photo album page and ties its parts together. Starting and pulling
 * reread photos and figures, showing the page rereads the figures alone, and reaching the bottom
 * fetches more photos. Callbacks carry changes from part to part: categories refresh the photos
 * and their counts, uploads and batch actions refresh everything, settings and reviews just the
 * figures.
 */
import { reactive, ref, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getPhotoItemStats } from '@/services/api/photos.ts'
import { toAlbumStats } from './album.ts'
import { UNCATEGORIZED } from './photos.ts'
import { useAlbumConfig } from './useAlbumConfig.ts'
import { useCategories } from './useCategories.ts'
import { useFaceIndex } from './useFaceIndex.ts'
import { usePhotos } from './usePhotos.ts'
import { usePhotoUpload } from './usePhotoUpload.ts'
import { useReview } from './useReview.ts'

const quiet = { quiet: true }

/** A conference's photo album, which guests look at all day. */
function usePhotoLive() {
  // These handlers use constants declared further down, such as `photos` and `stats`, so none may
  // run before the setup has got past them.
  const page = usePage({
    start: () => reload(quiet),
    show: () => reloadFigures(),
    pull: () => reload(),
    reachBottom: () => photos.list.more(),
  })

  const stats = useLoad(async () => toAlbumStats(await getPhotoItemStats(page.activityId, page.at)))
  const faces = useFaceIndex(page)
  const categories = useCategories(page, () => {
    void stats.reload(quiet)
    void photos.list.reload(quiet)
  })
  const photos = usePhotos(page, reload)

  function reloadFigures() {
    void stats.reload(quiet)
    void categories.load.reload(quiet)
    void faces.stats.reload(quiet)
  }
  // Whoever awaits this waits for the photos alone; the figures load alongside.
  function reload(how?: { quiet: boolean }) {
    reloadFigures()
    return photos.list.reload(how)
  }

  // UNCATEGORIZED is a filter choice without a category behind it. As '' it isn't mistaken for a
  // deleted category below, and uploads get null.
  const chosen = () => {
    const { categoryId } = photos.filter
    return categoryId === UNCATEGORIZED ? '' : categoryId
  }
  // A category that is gone would show an empty album
  watch(
    () => categories.load.value,
    (list) => {
      // An undefined list means not read yet and changes nothing. With "a" and "b" in the list, a
      // chosen "c" is reset to ''.
      if (list && chosen() && !list.some(({ id }) => id === chosen())) void photos.show({ categoryId: '' })
    },
  )

  /** How often somebody wanted a picture from the storage's other host, by photo */
  const switched = reactive(new Map<string, number>())

  return reactive({
    page,
    stats,
    faces,
    categories,
    photos,
    reload,
    review: useReview({ page, photos, nameOf: categories.nameOf, reloadFigures }),
    upload: usePhotoUpload(
      page,
      () => chosen() || null,
      () => reload(quiet),
    ),
    config: useAlbumConfig(page, reloadFigures),
    sheet: ref<'' | 'audience' | 'photographer' | 'categories' | 'move' | 'faces'>(''),
    sourceOf: (id: string) => switched.get(id) ?? 0,
    switchSource: (id: string) => void switched.set(id, (switched.get(id) ?? 0) + 1),
  })
}

export const album = sharedByPage(usePhotoLive)
