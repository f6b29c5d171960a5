/*
 * Keeps the id of the hall that new tasks are aimed at, beginning with the one in the page's
 * query, along with the activity's list of halls. A name asked for in a dialog goes to save, which
 * creates the hall, reloads the list and selects the new one.
 */
import { computed, reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { findPlacesByActivity, placeSave } from '@/services/api/places.ts'
import { hostDialog, toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf } from '@/services/format/record.ts'

/** The halls, and the one that takes the agenda first; without one, the AI tells them apart. */
export function useTargetPlace(page: PageState) {
  const id = ref(normalizeId(page.query.placeId))

  const places = useLoad(async () => {
    const { result } = await findPlacesByActivity(page.activityId, page.at)
    return (result ?? []).map((place) => ({ id: normalizeId(place.id), name: textOf(place.name) || '会场' }))
  })

  const save = useAction(
    async (name: string) => {
      const {
        placeActivity,
        data,
        id: made,
      } = await placeSave({ activityId: page.activityId, name }, page.at)
      // Comes first, as the search by name below needs the new hall in the list.
      await places.reload({ quiet: true })
      const found = places.value?.findLast((place) => place.name === name)
      // The reply's own id wins, wherever it stands; the name is only a fallback, and of several
      // halls with one name the last is taken.
      id.value = normalizeId(placeActivity?.id ?? data?.id ?? made) || (found?.id ?? '')
      toastSuccess(`已创建「${name}」`)
    },
    { failed: '新建会场失败', cut: 32, recheck: places.reload, refused: places.reload },
  )

  async function create() {
    const placeholder = '输入会场名称（如：国际厅 / 主会场）'
    const name = await hostDialog.prompt({ title: '快速新建分会场', placeholder })
    // Cancelling or a blank name creates nothing.
    if (name?.trim()) await save(name.trim())
  }

  return reactive({
    id,
    places,
    save,
    create,
    mayCreate: computed(() => page.may('core_schedule:venue')),
  })
}

export type TargetPlace = ReturnType<typeof useTargetPlace>
