import { reactive, ref, shallowRef, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { currentPosition, pickPosition, type Position } from '@/platform/position.ts'
import { getSignLocationConfig, saveSignLocationConfig } from '@/services/api/checkin.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import {
  fenceFault,
  hasCentre,
  moveTo,
  toFence,
  toLocationConfig,
  toMainArea,
  type FenceArea,
  type SignFence,
} from './signFence.ts'
import { useSignCenter } from './useSignCenter.ts'

/** The geofence as it is being edited. It can't be saved before it was loaded. */
export function useSignFence() {
  const { page, venue, stats } = useSignCenter()
  const fence = ref<SignFence>()
  const main = shallowRef<FenceArea>()

  const load = useLoad(() => getSignLocationConfig(page.activityId, page.at))
  watch(
    () => load.value,
    (reply) => {
      if (!reply) return
      fence.value = toFence(reply, venue.places)
      main.value = toMainArea(reply)
    },
  )
  void load.reload()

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
    const near = hasCentre(area)
      ? { longitude: Number(area.longitude), latitude: Number(area.latitude) }
      : undefined
    const point = await pickPosition(near).catch(() => undefined)
    if (!point) return void (await captureFencePosition(area))
    place(area, { ...point, address: point.address || '已选定地图位置' })
    toastSuccess('已更新选点坐标')
  }

  function takeMainAddress() {
    Object.assign(fence.value!, moveTo(fence.value!, main.value!))
    toastSuccess('已带入会议主地址坐标')
  }

  function onSwitched() {
    const { signLocationEnabled } = fence.value!
    if (signLocationEnabled && !hasCentre(fence.value!) && hasCentre(main.value!)) takeMainAddress()
  }

  const saveSignFence = useAction(
    async () => {
      const fault = fenceFault(fence.value!)
      if (fault) return void toastWarning(fault, 2600)
      await saveSignLocationConfig(toLocationConfig(page.activityId, fence.value!), page.at)
      toastSuccess('定位打卡电子围栏已保存')
      void stats.loadSignLocation()
    },
    { failed: '保存围栏设置失败', recheck: () => void load.reload() },
  )

  return reactive({
    fence,
    main,
    load,
    locating,
    captureFencePosition,
    pickFencePoint,
    takeMainAddress,
    onSwitched,
    saveSignFence,
  })
}
