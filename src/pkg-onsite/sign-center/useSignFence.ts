/*
 * Holds the geofence form: it loads the activity's location settings, turns them into form fields
 * with the venues at hand, and converts them back on saving. An area gets its centre from the
 * device's position, a point picked on the map or the conference's main address, and each of these
 * changes the form in place until it is saved.
 */
import { computed, reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { currentPosition, pickPosition, type Position } from '@/platform/position.ts'
import {
  getSignLocationConfig,
  saveSignLocationConfig,
  type SignLocationReply,
} from '@/services/api/checkin.ts'
import { quietly } from '@/services/api/options.ts'
import { toastSuccess } from '@/services/feedback.ts'
import {
  fenceFault,
  hasCentre,
  moveTo,
  toFence,
  toLocationConfig,
  toMainArea,
  type FenceArea,
} from './signFence.ts'
import { useSignCenter } from './useSignCenter.ts'

/** The geofence as it is being edited. */
export function useSignFence() {
  const { page, venue, stats } = useSignCenter()

  const form = useRecordForm({
    name: '围栏设置',
    load: (id) => getSignLocationConfig(id, quietly(page.at)),
    // Without an answer an empty object is converted, so the form still opens with fields.
    toForm: (sent?: SignLocationReply) => toFence(sent ?? {}, venue.places),
    together: [['longitude', 'latitude']],
    keyOf: ({ placeId }) => placeId,
    wrong: fenceFault,
    async save(fence) {
      await saveSignLocationConfig(toLocationConfig(page.activityId, fence), page.at)
      toastSuccess('定位打卡电子围栏已保存')
    },
    reload: () => void stats.loadSignLocation(),
    stays: true,
  })
  form.open(page.activityId)
  /** The conference's main address */
  const main = computed(() => toMainArea(form.sent ?? {}))

  // Coordinates become text with six decimals, about a tenth of a metre: 120.1234567 gives
  // "120.123457". Object.assign keeps the same area object, which the form holds.
  function place(area: FenceArea, { longitude, latitude, address = '' }: Position) {
    const point = { longitude: longitude.toFixed(6), latitude: latitude.toFixed(6), address, radius: 0 }
    Object.assign(area, moveTo(area, point))
  }

  const locating = ref(false)
  const captureFencePosition = useAction(
    async (area: FenceArea) => {
      place(area, await currentPosition())
      toastSuccess('已获取当前位置坐标')
    },
    { failed: '获取当前位置失败，请检查定位权限', lock: locating },
  )

  /** Without a map, or when none was chosen there, the current position serves. */
  async function pickFencePoint(area: FenceArea) {
    // The map opens at the centre already set. The form keeps coordinates as text, hence the
    // conversion to numbers.
    const near = hasCentre(area)
      ? { longitude: Number(area.longitude), latitude: Number(area.latitude) }
      : undefined
    const point = await pickPosition(near).catch(() => undefined)
    // captureFencePosition reports its own success or failure, so this returns before the map's
    // message.
    if (!point) return void (await captureFencePosition(area))
    place(area, { ...point, address: point.address || '已选定地图位置' })
    toastSuccess('已更新选点坐标')
  }

  // Needs an opened form; the assertions check nothing at run time.
  function takeMainAddress() {
    Object.assign(form.value!, moveTo(form.value!, main.value!))
    toastSuccess('已带入会议主地址坐标')
  }

  // Reads the switch after it has changed. A centre already set stays, and the main address fills
  // in only if it has one itself.
  function onSwitched() {
    const { signLocationEnabled } = form.value!
    if (signLocationEnabled && !hasCentre(form.value!) && hasCentre(main.value!)) takeMainAddress()
  }

  return reactive({
    form,
    main,
    locating,
    captureFencePosition,
    pickFencePoint,
    takeMainAddress,
    onSwitched,
  })
}
