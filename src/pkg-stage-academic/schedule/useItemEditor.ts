/*
 * Fills, checks and saves the form of one agenda item, and deletes items. A stored row or a draft
 * becomes a flat form in toForm, and save splits that again into times, place and people for one
 * of three requests. Topic, hall and day hang together, so the choose functions change them
 * jointly, by what the lookups know of the topics. The same fault check serves the form and the
 * question asked before saving.
 */
import { reactive } from 'vue'
import { touchedIn } from '@/components/formMerge.ts'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  scheduleDelete,
  scheduleInfo,
  scheduleQuickUpdate,
  scheduleSave,
  schedulesList,
  scheduleUpdate,
} from '@/services/api/agenda.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import type { RoleIds } from '../experts/roles.ts'
import { NO_START, normalizeScheduleItem, roleIdsOf, type ScheduleTopic } from './agenda.ts'
import { endAfter, moveToDay, slotFault, slotOf, slotText, timesOf, type TimeSlot } from './timeSlot.ts'
import type { AgendaDesk } from './useSchedule.ts'

interface ScheduleItemForm extends TimeSlot, RoleIds<'schedule'> {
  name: string
  topicId: string
  placeId: string
}

/** One item of the agenda: put in, changed or deleted. */
export function useItemEditor({ page, lookups, lists, write }: AgendaDesk) {
  const optionOf = (topicId: string) => lookups.topics.value?.find(({ id }) => id === topicId)

  // Without a row this gives a blank form. A row that names no hall takes that of its topic, if
  // the topic is among the loaded options.
  function toForm(sent: Row = {}): ScheduleItemForm {
    const topicId = normalizeId(sent.placeActivityTopicId)
    return {
      name: textOf(sent.name) || textOf(sent.title),
      topicId,
      placeId: normalizeId(sent.placeId) || (optionOf(topicId)?.placeId ?? ''),
      ...slotOf(sent),
      ...roleIdsOf(sent, 'schedule'),
    }
  }

  /** An item without a topic has no place for anything but its name and times. */
  function lacksTopic(form: ScheduleItemForm, sent?: Row) {
    // The keys of an empty slot are the day, end day, start and end, so a field added to TimeSlot
    // is allowed here as well.
    const kept = new Set(['name', ...Object.keys(slotOf({}))])
    // A new item must have a topic. A stored one without a topic may be renamed or moved in time,
    // but touching its hall or people asks for a topic.
    return !form.topicId && (!sent || [...touchedIn(toForm(sent), form)].some((name) => !kept.has(name)))
  }
  // The first fault in this order is the one reported, and an empty text means there is none.
  const faultOf = (form: ScheduleItemForm, sent?: Row) =>
    [
      !form.name.trim() && '请填写讲题名称',
      slotFault(form, sent),
      lacksTopic(form, sent) && '请选择所属专场/时段',
    ].find(Boolean) || ''

  const form = useRecordForm({
    name: '讲题',
    async load(id) {
      const { placeActivityTopicSchedule, data } = await scheduleInfo(id, page.at)
      return placeActivityTopicSchedule ?? data
    },
    toForm,
    wrong: faultOf,
    ask: (): HostModalOptions | undefined => {
      const { value, sent } = form
      // A form with a fault gets no question, as there is nothing yet to confirm.
      if (!value || faultOf(value, sent)) return undefined
      const time = slotText(value)
      return {
        title: form.id ? '确认保存日程修改' : '确认加插日程讲题',
        content: `讲题「${value.name.trim()}」${time && `（${time}）`}保存后将全端同步。确认提交？`,
      }
    },
    async save({ name, topicId, placeId, dateStr, endDate, startTime, endTime, ...people }, sent) {
      const times = timesOf({ dateStr, endDate, startTime, endTime }, sent)
      const brief = { id: normalizeId(sent?.id), name: name.trim(), ...times }
      const where = { activityId: page.activityId, placeId, placeActivityTopicId: topicId }
      // A new item is sent with its id explicitly undefined, which overrides the one in brief. A
      // stored item without a topic goes through the quick update, which carries its id, name and
      // times alone.
      if (!sent) await scheduleSave({ ...where, ...brief, id: undefined, ...people }, page.at)
      else if (topicId) await scheduleUpdate({ ...where, ...brief, ...people }, page.at)
      else await scheduleQuickUpdate(brief, page.at)
      toastSuccess('日程已保存并全端同步')
    },
    // Reads all items of the hall and returns the id of the first with the same name, topic, day
    // and start, or undefined. The end and the people are not compared.
    async find(value) {
      const { name, topicId, dateStr, startTime } = value
      const query = { activityId: page.activityId, placeId: value.placeId }
      const load = async (range: object) => (await schedulesList({ ...query, ...range }, page.at)).page
      const rows = (await readAll(load, ({ id }) => normalizeId(id))).map((row) => normalizeScheduleItem(row))
      const says = [name.trim(), topicId, dateStr, startTime].join()
      return rows.find((row) => [row.name, row.topicId, row.dateStr, row.startHHmm].join() === says)?.id
    },
    reload: write.reload,
    failed: '保存日程失败',
    lock: write.lock,
  })

  // ---------- A new one ----------

  const firstPlace = () => lists.filter.placeId || lookups.places.value?.[0]?.id || ''

  // The draft is spread last and so wins over the defaults. A start of 09:00 gives an end of
  // 09:20, while 23:50 gives 23:59, since the end stays within the day.
  function openNew(draft: Partial<ScheduleItemForm>) {
    const startTime = draft.startTime ?? '09:00'
    form.open('', { ...toForm(), startTime, endTime: endAfter(startTime, 20), ...draft })
  }

  /** One of that hall, if possible on that day */
  function topicIn(placeId: string, day: string) {
    // Falls back to the hall's first topic when none is on that day, and to undefined when the
    // hall has none.
    const there = lookups.topics.value?.filter((topic) => topic.placeId === placeId) ?? []
    return there.find(({ dateStr }) => dateStr === day) ?? there[0]
  }

  /** In the hall that the page shows */
  function add() {
    const placeId = firstPlace()
    // If the hall has no topic, the first of any hall is taken, and its own hall then replaces the
    // one shown.
    const topic = topicIn(placeId, lists.filter.day) ?? lookups.topics.value?.[0]
    openNew({
      topicId: topic?.id ?? '',
      placeId: topic?.placeId || placeId,
      dateStr: lists.filter.day || topic?.dateStr || lookups.defaultDay,
    })
  }

  /** After the last one of this topic */
  function addTo(topic: ScheduleTopic) {
    const { id, startHHmm, schedules } = topic
    // Takes the last item in list order that has an end, which need not be the latest end. If that
    // is 10:20, the new item runs from 10:20 to 10:40; with no end at all, the topic's own start
    // is used.
    const last = schedules.findLast(({ endHHmm }) => endHHmm)?.endHHmm
    openNew({
      topicId: id,
      placeId: topic.placeId || firstPlace(),
      dateStr: topic.dateStr || lists.filter.day || lookups.defaultDay,
      startTime: last ?? (startHHmm === NO_START ? '09:00' : startHHmm),
    })
  }

  // ---------- Choices that bring others along ----------

  function chooseTopic(value: ScheduleItemForm, id: string) {
    // An unknown topic, or one without a hall or day, leaves the form's hall and day as they are.
    const { placeId, dateStr } = optionOf(id) ?? {}
    value.topicId = id
    value.placeId = placeId || value.placeId
    // Without a time there is nothing that a day could be kept with
    if (dateStr && value.startTime) moveToDay(value, dateStr)
  }
  function choosePlace(value: ScheduleItemForm, placeId: string) {
    // The day already in the form guides which topic is picked. A hall without topics keeps the
    // previous one, and a day is filled in only where there is a start but no day yet.
    const topic = topicIn(placeId, value.dateStr)
    value.placeId = placeId
    value.topicId = topic?.id ?? value.topicId
    value.dateStr ||= (value.startTime && topic?.dateStr) ?? ''
  }

  /** A topic that was made from this form is chosen here. */
  async function takeNewTopic(id: string) {
    if (!form.value || !id) return
    // The new topic must be among the options before it is chosen, or its hall and day would not
    // be found.
    await lookups.topics.reload({ quiet: true })
    // The form may have been closed during the reload.
    if (form.value) chooseTopic(form.value, id)
  }

  // ---------- Away with it ----------

  const remove = useAction(
    async ({ id }: { id: string; name: string }, _note?: string) => {
      await scheduleDelete([id], page.at)
      toastSuccess('讲题已删除')
      // The form is closed only if it shows the deleted item; another one being edited stays open.
      if (form.id === id) form.close()
    },
    {
      ...write,
      // The note is used here alone, to end the question with; the deletion itself ignores it.
      ask: ({ name }, note = '') => ({
        title: '删除日程讲题',
        content: `确认永久删除讲题「${name || '当前讲题'}」？${note}`,
        tone: 'danger',
      }),
      failed: '删除讲题失败',
    },
  )

  return reactive({ form, add, addTo, chooseTopic, choosePlace, takeNewTopic, remove })
}
