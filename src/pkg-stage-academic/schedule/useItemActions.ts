import { computed, reactive, ref } from 'vue'
import { isSame } from '@/components/formMerge.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { scheduleInfo, scheduleMove, scheduleShiftTimes } from '@/services/api/agenda.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { shiftHourMinute } from '@/services/format/date.ts'
import { unlessDenied } from '@/services/request.ts'
import { NO_START, normalizeScheduleItem, type ScheduleItem } from './agenda.ts'
import type { AgendaDesk } from './useSchedule.ts'

export const shiftSteps = [-15, -10, -5, 5, 10, 15]

/** "顺延 +5" or "提前 -5" */
export const shiftLabel = (minutes: number) => (minutes > 0 ? `顺延 +${minutes}` : `提前 ${minutes}`)

/** The item and all that follow it in its topic: the server moves them together. */
export function itemsFrom(item: ScheduleItem, agenda: readonly ScheduleItem[]): ScheduleItem[] {
  const order = agenda
    .filter(({ topicId }) => topicId && topicId === item.topicId)
    .sort((a, b) => a.orderBy - b.orderBy || a.startHHmm.localeCompare(b.startHHmm) || (a.id < b.id ? -1 : 1))
  const index = order.findIndex(({ id }) => id === item.id)
  return index < 0 ? [item] : order.slice(index)
}

export const shifted = ({ startHHmm, endHHmm }: ScheduleItem, minutes: number) =>
  [startHHmm === NO_START ? '' : startHHmm, endHHmm].map((clock) => shiftHourMinute(clock, minutes)).join('-')

/** What can be done with one item, beside its editor: shifted with all that follow, moved, deleted. */
export function useItemActions({ lists, page, write }: AgendaDesk) {
  const id = ref('')
  const minutes = ref(0)
  /** As it is now, whatever has loaded meanwhile */
  const item = computed(() => lists.itemOf(id.value))
  const topic = computed(() => item.value && lists.topicOf(item.value.topicId))
  const place = computed(() => topic.value?.schedules.findIndex((one) => one.id === id.value) ?? -1)

  function open(wanted: ScheduleItem) {
    minutes.value = 0
    id.value = wanted.id
  }
  const close = () => void (id.value = '')

  /** Those that a shift moves, the item itself first. The timeline goes further than the topics that are loaded */
  const follows = computed(() =>
    item.value ? itemsFrom(item.value, topic.value?.schedules ?? lists.items.rows) : [],
  )

  const slotOf = (one: ScheduleItem) => `${shifted(one, 0)} ${one.orderBy}` // without times, only the order tells
  async function readSlot({ id, orderBy }: ScheduleItem) {
    const { placeActivityTopicSchedule, data = {} } = await scheduleInfo(id, page.at)
    const now = placeActivityTopicSchedule ?? data
    return slotOf(normalizeScheduleItem({ ...now, orderBy: now.orderBy ?? orderBy })) // which only lists have to tell
  }
  /** A colleague may have moved them, too: the server would move them on from there, not to where the sheet says. */
  async function checkSlots(...shown: ScheduleItem[]) {
    const now = await unlessDenied(Promise.all(shown.map(readSlot)))
    if (now && !isSame(shown.map(slotOf), now)) throw new Outdated('讲题时间已有变动，请核对后再操作')
  }

  const shift = useAction(
    async () => {
      const by = minutes.value
      const [first, ...others] = follows.value
      await checkSlots(first!, ...others.slice(-1)) // whatever was shifted meanwhile, the last went along
      const { updatedCount } = await scheduleShiftTimes(first!.id, by, page.at)
      close()
      toastSuccess(`已${shiftLabel(by)}分（同步 ${updatedCount ?? 1} 条）`)
    },
    { ...write, failed: '调时失败', unsure: '上次调时结果未确认，可能已经生效。' },
  )
  const move = useAction(
    async (direction: 'up' | 'down') => {
      const { id: scheduleId, topicId } = item.value!
      const neighbour = topic.value!.schedules[place.value + (direction === 'up' ? -1 : 1)]!
      await checkSlots(item.value!, neighbour)
      await scheduleMove({ scheduleId, topicId, direction }, page.at)
      close()
      toastSuccess(`已${direction === 'up' ? '上移' : '下移'}并互换时段`)
    },
    { ...write, failed: '调序失败', unsure: '上次调序结果未确认，可能已经生效。' },
  )

  return reactive({
    item,
    topic,
    minutes,
    open,
    close,
    shift,
    move,
    follows,
    canMoveUp: computed(() => place.value > 0),
    canMoveDown: computed(() => place.value >= 0 && place.value < topic.value!.schedules.length - 1),
  })
}
