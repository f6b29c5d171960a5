/*
 * Keeps the fleet's vehicles: adds, changes and removes them, and filters the list on show. The
 * form loads its row from a fresh reading of the whole fleet, while the list on show comes from
 * the shared records. Saving and deleting use the same lock and reload, and whoever opens the form
 * can leave a callback that runs after a save.
 */
import { computed, reactive, ref, type Ref } from 'vue'
import { clashOf } from '@/components/formMerge.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  deleteShuttleVehicle,
  listShuttleVehicles,
  saveShuttleVehicle,
  updateShuttleVehicle,
} from '@/services/api/shuttle.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { joined } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { filterVehicles } from './shuttleRecords.ts'
import type { ShuttleRecords } from './useShuttleRecords.ts'
import {
  plateOf,
  seatsOf,
  toVehicleForm,
  vehicleBody,
  vehicleFault,
  type VehicleForm,
} from './vehicleForm.ts'

/** The conference's vehicles and their drivers. */
export function useFleet(records: ShuttleRecords, lock: Ref<boolean>) {
  const { page, reload } = records
  const keyword = ref('')
  const status = ref('')

  const idOf = ({ id }: Row) => normalizeId(id)
  // Rows stay as the server sends them, because the form and vehicleBody work on the stored fields
  // and not on the list's converted vehicles.
  const readFleet = () =>
    readAll(
      pagesOf(page, listShuttleVehicles, (row) => row),
      idOf,
    )

  /** What a new vehicle is for */
  let added: (() => unknown) | undefined

  const form = useRecordForm({
    name: '车辆',
    // Out of the fleet as it is now: an old 「空闲就绪」 would send a busy driver off twice
    load: async (id) => (await readFleet()).find((row) => idOf(row) === id),
    toForm: toVehicleForm,
    wrong: vehicleFault,
    // Compares three versions of the remarks: as typed, as seen when the form opened, and as
    // stored now.
    clash: (typed, seen, now) =>
      clashOf('备注说明', typed.remarks, textOf(seen.remarks), textOf(now.remarks)),
    ask(): { title: string; content: string } {
      const typed = form.value!
      const name = `「${plateOf(typed)} · ${typed.driverName.trim()}（${seatsOf(typed)}座）」`
      return {
        title: form.id ? '确认更新车辆信息' : '确认新增接驳车辆',
        content: `${form.id ? '更新' : '登记'}车辆${name}至本场接送机车队？`,
      }
    },
    async save(typed, sent) {
      // A stored row means an update; without one the vehicle is new. The row also goes into
      // vehicleBody, which keeps its other fields.
      const send = sent ? updateShuttleVehicle : saveShuttleVehicle
      await send(vehicleBody(typed, page.activityId, sent), page.at)
      toastSuccess(sent ? '车辆信息已更新' : '车辆已登记入库')
      added?.()
    },
    // A vehicle is recognised by its plate, whatever the case: a typed " ab12 " becomes "AB12" and
    // matches a stored "ab12". Without a match the answer is undefined.
    find: async (typed: VehicleForm) => {
      const there = (await readFleet()).find(
        (row) => textOf(row.plateNumber).toUpperCase() === plateOf(typed),
      )
      return there && idOf(there)
    },
    failed: '保存车辆失败',
    lock,
    reload,
  })

  function open(id = '', then?: () => unknown) {
    // Replaced at each opening, also by undefined, so a callback from an earlier opening can't run
    // after this save.
    added = then
    form.open(id)
  }

  const remove = useAction(
    async () => {
      // The id is read from the form, so the form may close only after the call. If deleting
      // fails, it stays open.
      await deleteShuttleVehicle([form.id], page.at)
      form.close()
      toastSuccess('车辆已删除')
    },
    {
      ask: () => ({
        title: '确认删除车辆',
        // As it is stored, whatever was typed since
        content: `确认将「${joined(textOf(form.sent?.plateNumber), textOf(form.sent?.driverName))}」从本场车队移除？此操作不可撤销。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除车辆失败',
      cut: 32,
      lock,
      reload,
    },
  )

  const shown = computed(() => filterVehicles(records.vehicles.rows, status.value, keyword.value))
  return reactive({ keyword, status, shown, form, open, remove })
}
