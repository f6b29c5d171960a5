import { computed, reactive, ref, shallowRef } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { readJson, readText, writeJson, writeText } from '@/platform/storage.ts'
import { findPlacesByActivity } from '@/services/api/places.ts'
import { chooseAction, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { optionsOf } from '@/services/request.ts'
import type { SignPlaceOption } from './signRules.ts'

const allPlacesValue = '__ALL__'

/** The venue that this phone checks guests in at. Where there are several, one must be chosen first. */
export function useSignVenue(page: PageState) {
  const chosenKey = () => `kzn_mobile_sign_place_${page.activityId}`
  const listKey = () => `kzn_mobile_sign_places_${page.activityId}`

  const places = shallowRef<SignPlaceOption[]>([])
  /** "": all of them */
  const id = ref('')
  /** "device": the last good list serves */
  let source: 'none' | 'device' | 'backend' = 'none'

  const label = computed(() => {
    if (!places.value.length) return '全会场签到台'
    if (!id.value) return '全部会场'
    return places.value.find((place) => place.id === id.value)?.name ?? '分会场'
  })
  const undecided = computed(() => places.value.length > 1 && !id.value)

  function take(list: SignPlaceOption[]) {
    if (JSON.stringify(list) === JSON.stringify(places.value)) return
    places.value = list
    const stored = readText(chosenKey()).trim()
    const known = list.length === 1 ? list[0] : list.find((place) => place.id === stored)
    id.value = known?.id ?? ''
  }

  /** Opens with what the device knows. False: it knows nothing yet. */
  function restore(): boolean {
    const list = readJson(listKey())
    if (!Array.isArray(list)) return false
    source = 'device'
    take(list)
    return true
  }

  let isMissed = false
  let loading: Promise<void> | undefined
  const load = (how?: { quiet: boolean }) => (loading ??= ask(how).finally(() => (loading = undefined)))

  async function ask({ quiet } = { quiet: source !== 'none' }) {
    try {
      // A guest may be waiting for the answer
      const patience = { timeout: 5000, retry: 0, silentError: quiet }
      const { result = [] } = await findPlacesByActivity(page.activityId, optionsOf(page.at, patience))
      const list = result.map((place) => ({ id: normalizeId(place.id), name: place.name || '分会场' }))
      source = 'backend'
      take(list)
      writeJson(listKey(), list)
      isMissed = false
    } catch {
      isMissed = true // the last good list serves; the next scan asks again
    }
  }
  useBackOnline(() => isMissed, load)

  function select(placeId: string) {
    if (placeId === id.value) return
    id.value = placeId
    writeText(chosenKey(), placeId || allPlacesValue)
  }

  let asking: Promise<SignPlaceOption | undefined> | undefined

  /** Where something is done now, asked for when it isn't decided; whoever comes meanwhile shares the answer. */
  async function requirePlace(action: string): Promise<SignPlaceOption | undefined> {
    if (source !== 'backend') {
      const again = load()
      if (source === 'none') await again
    }
    if (!undecided.value) return { id: id.value, name: label.value }
    return (asking ??= choose(action).finally(() => (asking = undefined)))
  }

  async function choose(action: string) {
    const index = await chooseAction({
      title: `选择${action}所属会场`,
      subtitle: `本会议共 ${places.value.length} 个分会场，请先指定当前核销点所在会场：`,
      actions: places.value.map(({ name }) => ({ label: name, icon: 'pin' })),
    })
    const place = index === null ? undefined : places.value[index]
    if (!place) return void toastWarning(`${action}前请先指定具体签到会场`)
    select(place.id)
    toastSuccess(`已切换至「${place.name}」`)
    return place
  }

  return reactive({ places, id, label, undecided, restore, load, select, requirePlace })
}

export type SignVenue = ReturnType<typeof useSignVenue>
