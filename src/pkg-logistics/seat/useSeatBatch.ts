/*
 * Turns the ticked seats into one request for all of them, after a question that names their
 * number. The choosers offer the variants of a deed, the chosen one goes through `change`, and
 * `plan` builds the question, the request and what follows from the current ticks. Before sending,
 * `change` compares who holds those seats with what it was when the question was asked. The ticks
 * are cleared once the request has succeeded, so after a failure the same seats can be tried
 * again.
 */
import { reactive, ref } from 'vue'
import type { SeatSlot } from '@/renderer/seatRecords.ts'
import {
  batchHideSeats,
  batchLockSeats,
  batchUpdateSeatSlots,
  unassignSeats,
  type SeatZone,
} from '@/services/api/seats.ts'
import { chooseAction, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { zoneName } from './seatGroups.ts'
import { holdersOf, type SeatWrites } from './useSeatWrites.ts'

/**
 * `picked` is read anew for each plan, so the object handed in has to stay live; a copy of the
 * array would freeze the choice.
 */
interface Selection {
  picked: readonly SeatSlot[]
  clear: () => void
}

/**
 * `content` gets the number of ticked seats, and `send` answers the words for the success toast.
 */
interface Deed {
  title: string
  content: (count: number) => string
  send: (request: { venueId: string; slotIds: string[] }) => Promise<string>
}

/** More fit on no list of actions */
const FEW = 6

/** What can be done with all the seats that are ticked. */
export function useSeatBatch({ page, change }: SeatWrites, selection: Selection, zones: () => SeatZone[]) {
  // The ids are fixed when the question is built, so the request covers the seats that were
  // counted in it, even if ticks change meanwhile. With nothing ticked it answers undefined, and
  // `change` then neither asks nor sends.
  const plan = ({ title, content, send }: Deed) => {
    const slotIds = selection.picked.map(({ id }) => id)
    // Another hall has come while the choice stood
    if (!slotIds.length) return void toastWarning('请先勾选至少一个座位')
    return {
      about: holdersOf(selection.picked),
      question: { title, content: content(slotIds.length) },
      // The hall's id comes from `change`, which hands it over after its check, and isn't read
      // here.
      send: (venueId: string) => send({ venueId, slotIds }),
      then: selection.clear,
    }
  }

  const moveToZone = change('批量改分区失败', (zone: SeatZone) =>
    plan({
      title: '批量调整分区',
      content: (count) => `确认将已选 ${count} 个座位批量调整至「${zoneName(zone)}」？`,
      async send(request) {
        await batchUpdateSeatSlots({ ...request, zoneId: normalizeId(zone.id) }, page.at)
        return '已批量调整分区'
      },
    }),
  )

  // Both directions use the same request and differ in `slotType`. Only the way to DISABLED warns
  // that people on those seats are moved out.
  const setSlotType = change('批量更新状态失败', (slotType: 'DISABLED' | 'SEAT') => {
    const isOff = slotType === 'DISABLED'
    return plan({
      title: isOff ? '批量设为柱子 / 过道' : '批量恢复可用座位',
      content: (count) =>
        isOff
          ? `确认将已选 ${count} 个槽位设为柱子/过道（禁用）？若其上有落座人员将自动移出。`
          : `确认将已选 ${count} 个槽位恢复为可用普通座位？`,
      async send(request) {
        await batchUpdateSeatSlots({ ...request, slotType }, page.at)
        return isOff ? '已批量设为柱子/过道' : '已批量恢复可用'
      },
    })
  })

  const setLock = change('批量锁座操作失败', (value: boolean) => {
    const verb = value ? '锁定' : '解锁'
    return plan({
      title: `确认批量${verb}`,
      content: (count) => `确认对已选 ${count} 个座位执行「批量${verb}」？`,
      async send(request) {
        const { affectedCount } = await batchLockSeats({ ...request, value }, page.at)
        // A count of 0 and a missing one are both told without a number: 3 gives 已锁定 3 席, 0 gives
        // 批量锁定完成.
        return affectedCount ? `已${verb} ${affectedCount} 席` : `批量${verb}完成`
      },
    })
  })

  const setHidden = change('批量隐私设置失败', (value: boolean) =>
    plan({
      title: value ? '确认批量隐身' : '确认批量显身',
      content: (count) =>
        `确认将已选 ${count} 个座位「${value ? '对周边参会人隐藏姓名' : '恢复周边公开可见'}」？`,
      async send(request) {
        const { affectedCount } = await batchHideSeats({ ...request, value }, page.at)
        return affectedCount ? `已更新 ${affectedCount} 席隐私状态` : '批量隐私设置完成'
      },
    }),
  )

  // The flag decides both the wording and the request: true also empties locked seats and gets the
  // sterner question, false tells that locked seats stay as they are.
  const removeOccupants = change('批量移出人员失败', (includeLocked: boolean) =>
    plan({
      title: '确认批量移出落座人员',
      content: (count) =>
        includeLocked
          ? `高危确认：将强制清空已选 ${count} 个座位（包含已锁定座位）上的落座人员，确认执行？`
          : `确认清空已选 ${count} 个未锁定座位上的落座人员（已锁座位不受影响）？`,
      async send(request) {
        // A reply without the count is told as 0.
        const { removedCount = 0 } = await unassignSeats({ ...request, includeLocked }, page.at)
        return `已移出 ${removedCount} 个座位人员`
      },
    }),
  )

  // ---------- Which way ----------

  const choose = async (choices: [label: string, run: () => unknown, danger?: boolean][]) => {
    // The answer is an index into `choices`, so the labels must keep their order. Null means that
    // nothing was chosen; a plain truth test would also swallow index 0, the first action.
    const chosen = await chooseAction({ actions: choices.map(([label, , danger]) => ({ label, danger })) })
    if (chosen !== null) await choices[chosen]![1]()
  }

  const choosingZone = ref(false)
  // Up to six zones are offered as a list of actions, and from the seventh on `choosingZone` is
  // set instead. `moveToZone` is given out too, so that a zone picked there goes the same way.
  function chooseZone() {
    if (zones().length > FEW) choosingZone.value = true
    else return choose(zones().map((zone) => [zoneName(zone), () => moveToZone(zone)]))
  }

  return reactive({
    choosingZone,
    chooseZone,
    moveToZone,
    chooseType: () =>
      choose([
        ['设为柱子 / 过道（DISABLED）', () => setSlotType('DISABLED')],
        ['恢复为可用座位（SEAT）', () => setSlotType('SEAT')],
      ]),
    chooseLock: () =>
      choose([
        ['批量锁定座位', () => setLock(true)],
        ['批量解锁座位', () => setLock(false)],
      ]),
    chooseHidden: () =>
      choose([
        ['批量对周边隐身', () => setHidden(true)],
        ['批量恢复周边公开', () => setHidden(false)],
      ]),
    chooseRemoval: () =>
      choose([
        ['仅移出未锁定座位人员', () => removeOccupants(false)],
        ['强制移出（含已锁定座位）', () => removeOccupants(true), true],
      ]),
  })
}
