import { computed, reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { currentPosition, pickPosition, type Position } from '@/platform/position.ts'
import {
  getSignLocationConfig,
  saveSignLocationConfig,
  type SignLocationReply,
} from '@/services/api/checkin.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import {
  fenceFault,
  hasCentre,
  moveTo,
  pointOf,
  toFence,
  toLocationConfig,
  toMainArea,
  type FenceArea,
  type SignFence,
} from './signFence.ts'

interface SignFenceOptions {
  words: Record<'saved' | 'located' | 'notLocated' | 'atMainAddress' | 'noCentre', string>
  /** Each venue may have a circle of its own in this form; these are shown where the reply names none */
  places?: () => { id: string; name: string }[]
  /** The longest radius, in metres */
  most?: number
  /** The question before it is saved */
  ask?: (fence: SignFence) => HostModalOptions
  /** It stands on the page for good */
  stays?: boolean
  /** What shows the fence elsewhere */
  reload: () => unknown
}

/** The geofence as it is being edited: `form.open(activityId)`. */
export function useSignFence(page: PageState, options: SignFenceOptions) {
  const { words, places, most, ask, stays, reload } = options
  const form = useRecordForm({
    name: '围栏设置',
    load: (id) => getSignLocationConfig(id, page.at),
    toForm: (sent?: SignLocationReply) => toFence(sent ?? {}, most, places?.()),
    together: [['longitude', 'latitude']],
    keyOf: ({ placeId }) => placeId,
    wrong: (fence) => fenceFault(fence, words.noCentre),
    ask: (): HostModalOptions | undefined => ask?.(form.value!),
    async save(fence) {
      await saveSignLocationConfig(toLocationConfig(page.activityId, fence), page.at)
      toastSuccess(words.saved)
    },
    reload,
    stays,
  })
  /** The conference's main address */
  const main = computed(() => toMainArea(form.sent ?? {}))

  function place(area: FenceArea, { longitude, latitude, address = '' }: Position) {
    const point = { longitude: longitude.toFixed(6), latitude: latitude.toFixed(6), address, radius: 0 }
    Object.assign(area, moveTo(area, point))
  }

  const locating = ref(false)
  const captureFencePosition = useAction(
    async (area: FenceArea) => {
      place(area, await currentPosition())
      toastSuccess(words.located)
    },
    { failed: words.notLocated, lock: locating },
  )

  /** Without a map, or when none was chosen there, the current position serves. */
  async function pickFencePoint(area: FenceArea) {
    const point = await pickPosition(pointOf(area)).catch(() => undefined)
    if (!point) return void (await captureFencePosition(area))
    place(area, { ...point, address: point.address || '已选定地图位置' })
    toastSuccess('已更新选点坐标')
  }

  function takeMainAddress() {
    Object.assign(form.value!, moveTo(form.value!, main.value!))
    toastSuccess(words.atMainAddress)
  }

  function onSwitched() {
    const { signLocationEnabled } = form.value!
    if (signLocationEnabled && !hasCentre(form.value!) && hasCentre(main.value!)) takeMainAddress()
  }

  return reactive({
    form,
    main,
    place,
    locating,
    captureFencePosition,
    pickFencePoint,
    takeMainAddress,
    onSwitched,
  })
}
