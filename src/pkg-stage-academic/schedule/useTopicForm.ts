/*
 * Runs the form for one topic, from loading it or filling in defaults to saving and deleting.
 * Details and listed rows both pass through `toForm`, which gives them one shape to be edited or
 * compared in. A save updates the topic if one was loaded; otherwise it creates one and hands the
 * new id to `made`. Saving and deleting share the desk's write lock and reload.
 */
import { reactive } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { scheduleListByTopic, topicDelete, topicInfo, topicSave, topicUpdate } from '@/services/api/agenda.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, withListed, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import type { RoleIds } from '../experts/roles.ts'
import { roleIdsOf } from './agenda.ts'
import { slotFault, slotOf, timesOf, type TimeSlot } from './timeSlot.ts'
import type { AgendaDesk } from './useSchedule.ts'

interface TopicForm extends TimeSlot, RoleIds<'topic'> {
  name: string
  placeId: string
}

/** One topic: its hall, its time, and who leads it. `made` hears of a new one. */
export function useTopicForm(
  { page, lookups, lists, write }: AgendaDesk,
  { made }: { made: (id: string) => unknown },
) {
  const toForm = (sent: Row): TopicForm => ({
    name: textOf(sent.name),
    placeId: normalizeId(sent.placeId) || normalizeId(sent.placeActivityId),
    ...slotOf(sent),
    ...roleIdsOf(sent, 'topic'),
  })
  // `toForm({})` supplies the fields that have no default here, the people among them. Hall and
  // day follow the page's filters, then the first hall and the conference's default day.
  const newForm = (): TopicForm => ({
    ...toForm({}),
    placeId: lists.filter.placeId || lookups.places.value?.[0]?.id || '',
    dateStr: lists.filter.day || lookups.defaultDay,
    startTime: '08:30',
    endTime: '12:00',
  })

  /** As the page itself lists them: whoever opens a topic may read them. */
  function readTopics(placeId: unknown) {
    const query = { activityId: page.activityId, placeId }
    const load = async (range: object) => (await scheduleListByTopic({ ...query, ...range }, page.at)).page
    return readAll(load, ({ id }) => normalizeId(id))
  }

  const form = useRecordForm({
    name: '专题',
    async load(id) {
      const { placeActivityTopic, data } = await topicInfo(id, page.at)
      const sent = placeActivityTopic ?? data
      // Passed on as a function, so the topics of the hall are read only if `withListed` calls it
      // for the two times.
      const readRow = async () => {
        const row = (await readTopics(sent?.placeId)).find((one) => normalizeId(one.id) === id)
        if (!row) throw new Error('未读到专题时间，请重试') // saved without, it would lose them
        return row
      }
      // Without a topic in the reply the list isn't read, and the empty value goes back as it is.
      return sent && withListed(sent, readRow, 'startTime', 'endTime')
    },
    toForm: (sent?: Row) => (sent ? toForm(sent) : newForm()),
    // The first fault in this order is shown: with neither a name nor a hall, the name is asked
    // for. Checks that pass give a falsy value, which `find(Boolean)` skips.
    wrong: (value, sent) =>
      [
        !value.name.trim() && '请填写专题名称',
        !value.placeId && '请选择所属会场（或先新建会场）',
        slotFault(value, sent),
      ].find(Boolean) || '',
    // `people` is whatever remains of the form after name, hall and times, so a field added to
    // `TopicForm` would go to the server too.
    async save({ name, placeId, dateStr, endDate, startTime, endTime, ...people }, sent) {
      const times = timesOf({ dateStr, endDate, startTime, endTime }, sent)
      const record = { activityId: page.activityId, placeId, name: name.trim(), ...times, ...people }
      if (sent) {
        await topicUpdate({ ...record, id: normalizeId(sent.id) }, page.at)
        return toastSuccess('专题已保存')
      }
      const { placeActivityTopic, data } = await topicSave(record, page.at)
      toastSuccess('专题已创建')
      // The save doesn't wait for whoever hears of the new topic.
      void made(normalizeId((placeActivityTopic ?? data)?.id))
    },
    async find(value) {
      // A topic is known again by name, hall, day and start; the end isn't compared. ' A ' typed
      // for hall 7 at 08:30 matches a listed 'A' there on the same day.
      const says = (one: TopicForm) => [one.name.trim(), one.placeId, one.dateStr, one.startTime].join()
      const rows = await readTopics(value.placeId)
      return normalizeId(rows.find((row) => says(toForm(row)) === says(value))?.id)
    },
    reload: write.reload,
    failed: '保存专题失败',
    lock: write.lock,
  })

  const remove = useAction(
    async () => {
      await topicDelete([form.id], page.at)
      toastSuccess('专题已删除')
      form.close()
    },
    {
      ...write,
      ask: () => ({
        title: '永久删除专题',
        content: `删除专题「${form.value?.name.trim() || '当前专题'}」将同时移除其名下全部讲题与专家排班，确认继续？`,
        tone: 'danger',
      }),
      failed: '删除专题失败',
    },
  )

  return reactive({ form, remove })
}
