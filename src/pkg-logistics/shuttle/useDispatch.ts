/*
 * Sends one chosen vehicle for a group of trips, or asks the server to dispatch everybody who
 * waits. Opening a group finds or makes its sheet, then loads the server's preset and the idle
 * vehicles to fill in the rest. Each sheet holds the current draft beside the last proposal, and
 * the difference between the two is what counts as typed. Before a car is sent, the waiting trips
 * and the vehicle are read afresh. Both ways of sending share the caller's lock and reload.
 */
import { computed, reactive, ref, shallowReactive, shallowRef, type Ref } from 'vue'
import { copyOf, isSame, layOver } from '@/components/formMerge.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useLoad } from '@/components/useLoad.ts'
import { quietly } from '@/services/api/options.ts'
import {
  autoDispatchAllShuttleBatches,
  dispatchShuttleBatch,
  listIdleShuttleVehicles,
  presetShuttleBatch,
} from '@/services/api/shuttle.ts'
import { toastInfo, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { bestVehicle, dispatchBody, newDraft, toPreset, vehicleChoices, type Draft } from './dispatchDraft.ts'
import { placeOf, toRun, toVehicle, tripIdsOf, type Group, type Vehicle } from './shuttleRecords.ts'
import type { ShuttleRecords } from './useShuttleRecords.ts'

interface Sheet {
  draft: Draft
  /** As the server proposes it: whatever differs was typed */
  proposed: Draft
}

/** Sends a car for those who could share one, or lets the server do it for everybody who waits. */
export function useDispatch(records: ShuttleRecords, lock: Ref<boolean>, done: (run: string) => unknown) {
  const { page, reload } = records
  const opened = ref(false)
  const group = shallowRef<Group>()
  const tripIds = computed(() => (group.value ? tripIdsOf(group.value) : []))
  const vehicleId = ref('')

  /** By the trips they are for: what was typed for some guests is there when their sheet opens again */
  const sheets = shallowReactive(new Map<string, Sheet>())
  // Holds two blank drafts until the first open, so there is a draft to read from the start and
  // nothing counts as typed.
  const sheet = ref<Sheet>({ draft: newDraft(), proposed: newDraft() })

  const isTyped = (one?: Sheet) => one !== undefined && !isSame(one.draft, one.proposed)
  const waiting = () => records.groups.value?.rows ?? []
  // Typed sheets count while they are open or while their exact group still waits. The key is the
  // joined trip ids, so a group that gains or loses a trip looks for another sheet, and the old
  // one no longer holds anybody back.
  useDraft(
    () =>
      (opened.value && isTyped(sheet.value)) ||
      waiting().some((one) => isTyped(sheets.get(tripIdsOf(one).join()))),
    { title: '放弃未提交的派车单', content: '已填写的内容还没有派车。' },
  )

  /** A proposal goes where nobody has typed. */
  function take(proposal: Draft) {
    // Three states go in: the old proposal, the draft as it stands, and the new proposal. The
    // result is assigned into the same sheet object, which the map holds too, and the new proposal
    // becomes the measure for the next comparison.
    const { draft, proposed } = sheet.value
    Object.assign(sheet.value, { draft: layOver([proposed, copyOf(draft), proposal]), proposed: proposal })
  }

  async function readIdle() {
    const { list, data = [] } = await listIdleShuttleVehicles(page.activityId, page.at)
    return (list ?? data).map(toVehicle)
  }

  /** What the server proposes, and which vehicles are idle. Each may fail by itself. */
  const offer = useLoad(
    async ({ hubName, terminalOrExit }: Group) => {
      const asked = { activityId: page.activityId, tripIds: tripIds.value }
      // An empty place goes out as undefined, not as "".
      const place = { hubName: hubName || undefined, terminalOrExit: terminalOrExit || undefined }
      // With allSettled one failure doesn't take the other answer along: a failed preset becomes
      // undefined, a failed reading of idle vehicles an empty list.
      const [preset, idle] = await Promise.allSettled([
        presetShuttleBatch({ ...asked, ...place }, quietly(page.at)),
        readIdle(),
      ])
      return {
        preset:
          preset.status === 'fulfilled' ? toPreset(preset.value.preset ?? preset.value.data) : undefined,
        idle: idle.status === 'fulfilled' ? idle.value : [],
      }
    },
    () => group.value!,
  )

  const choices = computed(() => vehicleChoices(offer.value?.idle ?? [], records.vehicles.rows))
  // Undefined as long as no id is chosen, or when the chosen id isn't among the choices.
  const vehicle = computed(() => choices.value.find(({ id }) => id === vehicleId.value))

  async function propose() {
    // The old offer and the old choice go first, so a vehicle picked for another group can't be
    // sent while the new offer loads.
    offer.clear()
    vehicleId.value = ''
    // Without an offer the draft that open() made stays, and no vehicle is chosen.
    if (!(await offer.reload())) return
    const { preset } = offer.value!
    // The preset is laid over the last proposal, not over the draft, so typed text never passes
    // for something proposed. If the preset failed, the proposal stays as it was.
    take({ ...sheet.value.proposed, ...preset?.draft })
    // The server's vehicle comes first. For three trips and an empty vehicleId, bestVehicle picks
    // from the choices for 3 guests; if it finds none, the id stays '' and confirm() refuses to
    // send.
    vehicleId.value = preset?.vehicleId || (bestVehicle(choices.value, tripIds.value.length)?.id ?? '')
  }

  function open(wanted: Group) {
    const trips = tripIdsOf(wanted).join()
    // Trip ids are the key of the sheet and the body of the request, so a group without them goes
    // no further.
    if (!trips) return void toastWarning('该拼车组缺少有效行程 ID，无法直接派车')
    // A fresh sheet starts with two equal drafts and so counts as untouched. A sheet that was left
    // earlier comes back with its text.
    sheet.value = sheets.get(trips) ?? { draft: newDraft(wanted), proposed: newDraft(wanted) }
    sheets.set(trips, sheet.value)
    take(newDraft(wanted)) // the flight may be later by now
    // The group has to be set before propose(): the offer and tripIds both read it.
    group.value = wanted
    opened.value = true
    void propose()
  }
  // The sheet stays in the map, so closing loses nothing that was typed.
  const close = () => void (opened.value = false)

  /** Somebody else may have sent a car for these guests meanwhile, or this car for others. */
  async function recheck() {
    const isChosen = ({ id }: Vehicle) => id === vehicleId.value
    // Only a vehicle that the offer listed as idle is checked again. One that was chosen although
    // it wasn't idle would fail that check every time.
    const wasIdle = offer.value?.idle.some(isChosen)
    const [{ rows }, idle] = await Promise.all([records.readGroups(), wasIdle ? readIdle() : undefined])
    const waiting = new Set(rows.flatMap(tripIdsOf))
    // Trips are compared, not groups: if trips 1 and 2 now stand in two different groups, both
    // still wait and the car may go. If trip 2 has gone from all groups, sending stops.
    if (!tripIds.value.every((id) => waiting.has(id))) throw new Outdated('拼车建议已有变动，请核对后再操作')
    if (idle && !idle.some(isChosen))
      throw new Outdated(`「${vehicle.value?.plateNumber}」已不再空闲，请核对后再操作`)
  }

  const send = useAction(
    async () => {
      // Built before the first await, so what is typed during the recheck doesn't change what is
      // sent.
      const body = dispatchBody(group.value!, sheet.value.draft, sheet.value.proposed)
      try {
        await recheck()
        const { activityId, at } = page
        const reply = await dispatchShuttleBatch({ activityId, vehicleId: vehicleId.value, ...body }, at)
        // Deleted only once the server has answered; after a failure the text is still there.
        sheets.delete(tripIds.value.join())
        close()
        toastSuccess('已按组成功派车')
        const run = toRun(reply.batch ?? reply.data ?? {})
        done(run.codes[0] ?? '')
      } catch (error) {
        // When the facts have changed or the outcome is unknown, the sheet closes so that nobody
        // sends again from it at once. After other failures it stays open for another try. The
        // error is passed on either way.
        if (error instanceof Outdated || isUnconfirmed(error)) close()
        throw error
      }
    },
    {
      ask() {
        const { plateNumber, driverName } = vehicle.value ?? {}
        const name = vehicle.value ? `${plateNumber}（${driverName || '司机'}）` : '已选车辆'
        return {
          title: '确认按组派车',
          content: `确认指派「${name}」接送 ${placeOf(group.value!)} 共 ${tripIds.value.length} 位嘉宾？`,
        }
      },
      failed: '按组派车失败',
      cut: 32,
      lock,
      reload,
    },
  )
  const confirm = () => (vehicleId.value ? send() : toastWarning('请先选择指派的车辆与司机'))

  /** The server works through everybody who waits: that takes a while */
  const sendingAll = ref(false)
  const auto = useAction(
    async () => {
      // Set when the call starts and taken back by finally, so a failed call doesn't leave it on.
      sendingAll.value = true
      const { dispatchedCount, batches } = await autoDispatchAllShuttleBatches(
        page.activityId,
        page.at,
      ).finally(() => (sendingAll.value = false))
      // The server's count wins even when it is 0; the number of batches stands in only if the
      // count is missing. No count and two batches give 2, and neither gives 0. Something that
      // isn't a number fails the comparison and shows the "nothing to dispatch" message.
      const count = Number(dispatchedCount ?? batches?.length ?? 0)
      if (count > 0) toastSuccess(`智能派车完成，已生成 ${count} 个车次`)
      else toastInfo('当前暂无可新派车的嘉宾行程')
    },
    {
      ask: () => ({
        title: '确认一键智能派车',
        content: '系统将对所有未派车嘉宾行程自动聚类并分配空闲车辆生成派车批次，确认执行？',
      }),
      failed: '智能派车失败',
      cut: 32,
      lock,
      reload,
    },
  )

  return reactive({
    opened,
    group,
    tripIds,
    sheet,
    vehicleId,
    offer,
    choices,
    open,
    close,
    propose,
    confirm,
    auto,
    sendingAll,
  })
}
