import { reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getPhotoFaceStats } from '@/services/api/photos.ts'
import { toFaceIndexStats } from './album.ts'

/** The index of faces, by which guests find their own photos. */
export function useFaceIndex(page: PageState) {
  const stats = useLoad(async () => {
    const reply = await getPhotoFaceStats(page.activityId, page.at)
    return toFaceIndexStats(reply.stats ?? reply.data ?? { ...reply })
  })
  return reactive({ stats })
}
