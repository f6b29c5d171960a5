/*
 * Handles everything done to a single seat, plus the exchange of two. A tap opens the sheet of a
 * seat, unless a source for an exchange has been picked: then the tapped seat is the target. Only
 * ids are kept, and seats are looked up when read, so sheet and source show the hall as it is now.
 * Each write is handed to `change` as a plan: what it is about, the question, the request and what
 * follows. Writes that can make a seat unfit for an exchange also drop it as the source.
 */
import { computed, reactive, ref } from 'vue'
import { Outdated } from '@/components/useAction.ts'
import type { SeatAttendee, SeatSlot } from '@/renderer/seatRecords.ts'
import {
  assignSeat,
  batchHideSeats,
  batchLockSeats,
  batchUpdateSeatSlots,
  swapSeats,
  unassignSeats,
} from '@/services/api/seats.ts'
import { toastInfo, toastWarning } from '@/services/feedback.ts'
import { joined } from '@/services/format/facts.ts'
import { holderOf, isUsable, seatTag } from './seatGroups.ts'
import { holdersOf, seatsOfPeople, type SeatWrites } from './useSeatWrites.ts'
import { useTemporaryGuest } from './useTemporaryGuest.ts'

/** What can be done with one seat, and with two that change places. */
export function useOneSeat(writes: SeatWrites, seatOf: (id: string) => SeatSlot | undefined) {
  const { page, change } = writes

  // ---------- The sheet of a seat ----------

  const seatId = ref('')
  // Works together with the guest form: the sheet shows only while both are open, so closing
  // either one is enough.
  const opened = ref(false)
  /** A seat that is locked or hidden stays so, whoever sits down */
  const flags = reactive({
    attendee: { isLocked: false, hideFromNeighbors: false },
    tempVip: { isLocked: true, hideFromNeighbors: false },
  })

  /** The sheet is open for as long as this form is. */
  const guest = useTemporaryGuest(writes, {
    // `seat` is declared further down, which works because it is read only when this function is
    // called.
    about: () => holdersOf([seat.value!]),
    ask: ({ manualName, manualUnit }) => ({
      title: '确认新增临时 VIP 落座',
      content: `确认将临时嘉宾「${joined(manualName, manualUnit)}」安排至「${seat.value!.displayLabel}」？`,
    }),
    // The flags are spread last and win over a field of the same name in the form.
    async send(venueId, form) {
      await assignSeat({ venueId, slotId: seatId.value, ...form, ...flags.tempVip }, page.at)
      return `临时 VIP ${form.manualName} 已落座`
    },
    failed: '临时 VIP 落座失败',
  })
  // Undefined when the sheet is closed, and also when the id is no longer found in the hall.
  const seat = computed(() => (opened.value && guest.opened ? seatOf(seatId.value) : undefined))

  // Both forms take over whether the seat is hidden. The lock is taken over for attendees only: a
  // temporary VIP starts locked, even on a seat that wasn't.
  function open({ id, isLocked, hideFromNeighbors }: SeatSlot) {
    seatId.value = id
    flags.attendee = { isLocked, hideFromNeighbors }
    flags.tempVip = { isLocked: true, hideFromNeighbors }
    guest.open()
    opened.value = true
  }

  const assignAttendee = change('安排落座失败', (person: SeatAttendee) => {
    // Id and label are noted now, so the request goes to the seat named in the question even if
    // another sheet is opened meanwhile.
    const { id: slotId, displayLabel } = seat.value!
    const name = person.contact || '参会人'
    const whom = person.unit ? `${name}（${person.unit}）` : name
    const moves = `\n注意：该参会人当前已落座「${person.assignedLabel}」，确认后将从原座迁移至本座。`
    // Two places are touched when somebody moves: the new seat, with whoever holds it, and the
    // seats the person has already. Both are part of what the question is about.
    const [holders, seats] = [holdersOf([seat.value!]), seatsOfPeople([person])]
    return {
      about: (hall) => [holders(hall), seats(hall)],
      question: {
        title: '确认安排参会人落座',
        content: `确认将「${whom}」安排至「${displayLabel}」？${person.assignedLabel ? moves : ''}`,
      },
      async send(venueId) {
        // The flags are read only at this point, after the question, not when it was put together.
        await assignSeat({ venueId, slotId, activityUserId: person.id, ...flags.attendee }, page.at)
        return `已安排 ${name} 落座`
      },
      then: guest.close,
    }
  })

  // ---------- Two seats change places ----------

  const sourceId = ref('')
  // If the chosen seat is gone from the hall this is undefined, and taps open sheets again
  // although the id is still set.
  const source = computed(() => seatOf(sourceId.value))
  const dropSource = () => void (sourceId.value = '')

  // A locked seat is refused before anything changes: the sheet stays open and an earlier source
  // stays chosen.
  function setSource({ id, isLocked }: SeatSlot) {
    if (isLocked) return toastWarning('该座位已锁定，请先解锁后再调座')
    guest.close()
    sourceId.value = id
    toastInfo('已设为调座起点，请选择目标座位')
  }

  const swap = change('座位互换失败', (from: SeatSlot, to: SeatSlot) => ({
    about: holdersOf([from, to]),
    question: {
      title: '确认互换座位',
      content: `确认将「${seatTag(from)}」与「${seatTag(to)}」互换？互换后将实时同步前台 3D 寻座。`,
    },
    async send(venueId) {
      await swapSeats({ venueId, fromSlotId: from.id, toSlotId: to.id }, page.at)
      return '座位已互换并实时同步前台 3D 寻座'
    },
    then: dropSource,
    once: true,
  }))

  // Without a source the target becomes one, and tapping the source again takes it back. The
  // target's lock is tested first, so a locked seat can't become a source this way either.
  function swapWith(target: SeatSlot) {
    if (target.isLocked) return toastWarning('该座位已锁定，请先解锁后再调换')
    const from = source.value
    if (!from) return void (sourceId.value = target.id)
    if (from.id === target.id) return dropSource()
    // The source wasn't locked when it was picked, but it is looked up anew and may be by now. It
    // is dropped, so that the next tap doesn't end here again.
    if (from.isLocked) {
      dropSource()
      return toastWarning('起点座位已锁定，禁止调换')
    }
    return swap(from, target)
  }

  /** A tap on a seat, in the list or in the hall. */
  function tap(target: SeatSlot) {
    // Looking at a seat is possible for pillars as well; they are refused only as the target of an
    // exchange.
    if (!source.value) return open(target)
    if (!isUsable(target)) return toastWarning('已禁用/柱子槽位不可参与互换')
    return swapWith(target)
  }

  /** Another hall shows. What was asked about the last one still goes there. */
  function leaveHall() {
    // The source has to go with the hall it belongs to, or the next tap could start from a seat of
    // the last one.
    dropSource()
    opened.value = false
  }

  // ---------- The seat itself ----------

  const forget = ({ id }: SeatSlot) => void (id === sourceId.value && dropSource())

  const toggleLock = change('更新锁座状态失败', (target: SeatSlot) => {
    // Fixed before the question is asked, so the request does what the question said and doesn't
    // flip whatever the state is by then.
    const value = !target.isLocked
    const content = value
      ? `确认锁定「${seatTag(target)}」？锁定后将防止被误调换。`
      : `确认解锁「${seatTag(target)}」？解锁后允许进行座位互换。`
    return {
      about: holdersOf([target]),
      question: { title: value ? '锁定座位' : '解锁座位', content },
      async send(venueId) {
        await batchLockSeats({ venueId, slotIds: [target.id], value }, page.at)
        return value ? '座位已锁定' : '座位已解锁'
      },
      // Only locking drops the source, since a locked seat can't be exchanged. Unlocking leaves it
      // chosen.
      then: () => value && forget(target),
    }
  })

  // No `then` is needed: a hidden seat can still be exchanged, and the sheet stays open to show
  // the new state.
  const toggleHide = change('更新隐私状态失败', (target: SeatSlot) => {
    const value = !target.hideFromNeighbors
    const question = value
      ? {
          title: '确认开启隐私隐藏',
          content: `确认对周边参会人隐藏「${seatTag(target)}」的姓名与资料？管理员视角仍可见。`,
        }
      : {
          title: '确认恢复周边公开',
          content: `确认恢复「${seatTag(target)}」在周边查座中的公开展示？`,
        }
    return {
      about: holdersOf([target]),
      question,
      async send(venueId) {
        await batchHideSeats({ venueId, slotIds: [target.id], value }, page.at)
        return value ? '已设为对周边隐身' : '已恢复公开可见'
      },
    }
  })

  const removeOccupant = change('移出座位失败', (target: SeatSlot) => {
    const { id, displayLabel, isLocked } = target
    const warning = isLocked ? '\n注意：该座位处于锁定状态，确认后将强制解锁并移出座位。' : ''
    return {
      about: holdersOf([target]),
      question: {
        title: '确认移出座位',
        content: `确认将「${holderOf(target)}」移出「${displayLabel}」？移出后该座位将变为空座。${warning}`,
        tone: 'danger',
      },
      async send(venueId) {
        // Locked seats are included only if the question has warned of it. A seat that looked
        // unlocked is sent with false and isn't forced open.
        const request = { venueId, slotIds: [id], includeLocked: isLocked }
        const { removedCount } = await unassignSeats(request, page.at)
        // Locked meanwhile: the server has left them there
        if (removedCount === 0) throw new Outdated('座位已有变动，请核对后再操作')
        return '已移出座位'
      },
      // With nobody left in it, the seat is no longer a source, and its sheet is closed.
      then() {
        forget(target)
        guest.close()
      },
    }
  })

  // Both directions use one request; SEAT brings the place back as an ordinary seat, as the
  // question says.
  const setSlotType = change('更新座位状态失败', (target: SeatSlot, slotType: 'DISABLED' | 'SEAT') => {
    const label = target.displayLabel
    const isOff = slotType === 'DISABLED'
    return {
      about: holdersOf([target]),
      question: isOff
        ? {
            title: '设为柱子 / 过道（禁用）',
            content: `确认将「${label}」设为柱子/过道（禁用）？禁用后该位置不可落座。`,
          }
        : { title: '恢复为可用座位', content: `确认将「${label}」恢复为可用普通座位？` },
      async send(venueId) {
        await batchUpdateSeatSlots({ venueId, slotIds: [target.id], slotType }, page.at)
        return isOff ? '已设为柱子/过道' : '已恢复可用座位'
      },
      // A pillar can't take part in an exchange, so the source is dropped. The same is done when a
      // seat is restored, and the sheet closes in both cases.
      then() {
        forget(target)
        guest.close()
      },
    }
  })

  return reactive({
    seat,
    flags,
    guest,
    open,
    source,
    setSource,
    dropSource,
    swapWith,
    tap,
    leaveHall,
    assignAttendee,
    toggleLock,
    toggleHide,
    removeOccupant,
    setSlotType,
  })
}
