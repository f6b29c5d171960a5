/*
 * Seats ticked people, or one temporary guest, at a whole table or in a whole zone, and leaves the
 * choice of the single seats to the server. Tables and zones are built from the hall on screen,
 * and `kind` and `key` say which one is the target. People who were sent stay ticked until a newer
 * hall shows who of them sits there. The guest form lives inside the same sheet: it opens with it,
 * and closing it without a seated guest closes the sheet.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useSelection } from '@/components/useSelection.ts'
import type { SeatHall } from '@/renderer/seatRecords.ts'
import { assignSeatGroup } from '@/services/api/seats.ts'
import { toastWarning } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { resolveAssignmentMode } from '@/services/tables/seats.ts'
import { assignmentModeLabel, buildSeatGroups, type GroupKind, type SeatGroup } from './seatGroups.ts'
import { useAttendees } from './useAttendees.ts'
import { seatsOfPeople, type SeatWrites } from './useSeatWrites.ts'
import { useTemporaryGuest } from './useTemporaryGuest.ts'

/** Seats people by whole tables or zones. */
export function useSeatGroups(writes: SeatWrites, hall: () => SeatHall | undefined) {
  const { page, change } = writes

  // ---------- Which table or zone ----------

  const groups = computed(() => {
    const { zones = [], slots = [] } = hall() ?? {}
    return { table: buildSeatGroups(zones, slots, 'table'), zone: buildSeatGroups(zones, slots, 'zone') }
  })
  const mode = computed(() => resolveAssignmentMode(hall()?.venue))

  const opened = ref(false)
  const tab = ref<'pool' | 'roster' | 'vip'>('pool')
  const kind = ref<GroupKind>('zone')
  const key = ref('')
  // The key may be empty or belong to a group that is gone; the first group of the kind then
  // stands in. It is undefined when that kind has none.
  const group = computed(() => {
    const current = groups.value[kind.value]
    return current.find((one) => one.key === key.value) ?? current[0]
  })

  // A wanted key counts only when it begins with `table:` or `zone:` and that kind has groups.
  // Otherwise tables come first in TABLE_FREE, zones in the other modes, and tables again when
  // there are no zones. The key then stays empty, which makes `group` take the first one.
  function open(wanted = '') {
    const asked = (['table', 'zone'] as const).find(
      (one) => wanted.startsWith(`${one}:`) && groups.value[one].length,
    )
    const usual = mode.value === 'TABLE_FREE' && groups.value.table.length ? 'table' : 'zone'
    kind.value = asked ?? (groups.value[usual].length ? usual : 'table')
    key.value = asked ? wanted : ''
    tab.value = 'pool'
    people.whose = 'unseated'
    people.keyword = ''
    selection.clear()
    guest.open()
    opened.value = true
  }

  // ---------- Who ----------

  const people = useAttendees(() => hall()?.attendees ?? [])
  const selection = useSelection({
    rows: () => hall()?.attendees ?? [],
    key: ({ id }) => id,
    name: ({ contact }) => contact || '参会人',
  })
  // Another target or another set of people starts with no ticks, so nobody is sent along who was
  // picked for a different table.
  watch([kind, key, () => people.whose], selection.clear)
  /** As it was left last time */
  const flags = ref({ isLocked: false, hideFromNeighbors: false })

  // The flags are read when the request is built, so they go with people and guests alike.
  const targetOf = ({ tableNo, zoneId }: SeatGroup) => ({ tableNo, zoneId, ...flags.value })

  /** Who was sent, until the hall says who of them sits there */
  const sent = shallowRef<{ venueId: unknown; key: string; ids: string[] }>()
  // `sent` is emptied first, so each sending is settled by one hall only. If five were sent and
  // three are in the group's roster, those three lose their ticks, two stay ticked for another
  // try, and the toast says 2 位未排入. If the group itself is gone, everyone counts as not seated.
  watch(hall, (now) => {
    if (!sent.value) return
    const { venueId, key, ids } = sent.value
    sent.value = undefined
    if (now?.venue.id !== venueId) return // another one was opened meanwhile
    const roster = [...groups.value.table, ...groups.value.zone].find((one) => one.key === key)?.roster
    const seated = new Set(roster?.map(({ assignment }) => assignment?.activityUserId))
    selection.untick(...ids.filter((id) => seated.has(id)))
    const left = ids.filter((id) => !seated.has(id)).length
    if (left) toastWarning(`${left} 位未排入`)
  })

  const assignSelectedToGroup = change('整组快排失败', (target: SeatGroup) => {
    const { key, label, freeCount } = target
    const { ids, names, picked } = selection
    const venueId = hall()!.venue.id
    // People who already have a seat will lose it, and the question says so: of five picked, two
    // with a seat give 其中 2 位将从原座迁出.
    const moving = picked.filter(({ assignedSlotId }) => assignedSlotId).length
    const moves = moving ? `，其中 ${moving} 位将从原座迁出` : ''
    return {
      about: seatsOfPeople(picked),
      question: {
        title: `确认排入「${label}」`,
        content: `即将把${namesInQuestion(names, '位参会人')}快速排入「${label}」（当前剩余空位 ${freeCount}）${moves}，确认执行？`,
      },
      async send(venueId) {
        const request = { venueId, ...targetOf(target), activityUserIds: ids }
        const { result } = await assignSeatGroup(request, page.at)
        return `已排入 ${result?.targetLabel || label}（剩 ${result?.remainingCapacity ?? '-'} 位）`
      },
      // Here the ticks aren't cleared as in the other changes, since the server may seat only some
      // of them. `once` makes this run after a lost reply too, and the next hall then tells who
      // got in.
      then: () => void (sent.value = { venueId, key, ids }),
      once: true,
    }
  })

  /** As the question names it; the hall may change meanwhile */
  let target: SeatGroup
  /** The form has closed because the guest sits there: another one may follow */
  let seated = false
  const guest = useTemporaryGuest(writes, {
    about: () => () => undefined, // the server chooses the seat
    ask({ manualName }) {
      // Kept for `send`, because `group` may point to another table by the time the answer comes.
      target = group.value!
      return {
        title: `排入临时贵宾到「${target.label}」`,
        content: `确认将「${manualName}」排入「${target.label}」？`,
      }
    },
    async send(venueId, form) {
      await assignSeatGroup({ venueId, ...targetOf(target), ...form }, page.at)
      // Set after the request has succeeded, so a failed one leaves the flag false.
      seated = true
      return `已排入 ${target.label}`
    },
    failed: '临时贵宾排入失败',
  })
  // Tells the two ways of closing apart. After a success the form opens again for the next guest;
  // otherwise the whole sheet closes. The flag is reset in both cases, or the next cancel would be
  // taken for a success.
  watch(
    () => guest.opened,
    (isOpen) => {
      if (isOpen) return
      if (seated) guest.open()
      else opened.value = false
      seated = false
    },
  )

  return reactive({
    opened,
    open,
    tab,
    kind,
    key,
    group,
    groups,
    mode,
    people,
    selection,
    flags,
    guest,
    modeLabel: computed(() => assignmentModeLabel(mode.value)),
    any: computed(() => groups.value.table.length + groups.value.zone.length > 0),
    assignSelectedToGroup,
  })
}
