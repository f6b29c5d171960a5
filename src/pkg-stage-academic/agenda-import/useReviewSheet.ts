/*
 * Lets the user correct an open review through two forms, one for a topic and one for a talk. An
 * edit function remembers the chosen record and opens its form with trimmed copies of its texts;
 * only saving writes them back and marks the review dirty, so that the next refresh matches it
 * anew. Records are edited in place and recognised by identity, not by id. A review must be open
 * before the sheet is created, as its preview is read at once.
 */
import { computed, reactive, shallowRef, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { hostDialog, showHostToast, toastSuccess } from '@/services/feedback.ts'
import { splitDateTime } from '@/services/format/date.ts'
import {
  newAiScheduleItem,
  newAiTopic,
  type AiPreviewIssue,
  type AiPreviewScheduleItem,
  type AiPreviewTopic,
} from './aiPreview.ts'
import { useAgendaImport } from './useAgendaImport.ts'

const noTopic = {
  topicName: '',
  topicDate: '',
  chairpersonsText: '',
  moderatorsText: '',
  discussantsText: '',
}
const noItem = {
  speechTopic: '',
  startTimeOnly: '',
  endTimeOnly: '',
  speakersText: '',
  speakerUnitsText: '',
  moderatorsText: '',
  discussantsText: '',
}
/** What a form holds of a record, and what the record takes back from it */
const textsIn = <Form extends Record<string, string>>(shape: Form, record: Form) =>
  Object.fromEntries(Object.keys(shape).map((name) => [name, record[name]!.trim()])) as Form

/** The phone's picker knows days only: a date in words stays as it is until one is chosen. */
const dayOf = ({ topicDate }: AiPreviewTopic) => splitDateTime(topicDate).date

/** How the organiser looks through what was read, and puts it right. */
function createReviewSheet() {
  const { review, target } = useAgendaImport()
  const preview = computed(() => review.open!.preview)
  const setDirty = () => void (review.open!.dirty = true)

  // Reacts to another preview object, not to edits inside it: opening another review or a finished
  // match sends the user to the pending tab, or to the agenda if nothing is pending.
  watch(preview, () => (review.tab = review.pending!.totalCount ? 'pending' : 'agenda'), { immediate: true })

  // Halls of the preview come first, then those of the activity that it lacks: A, B and B, C make
  // A, B, C. Entries without an id are left out.
  const halls = computed(() => {
    const { existingPlaces } = preview.value
    const others = target.places.value?.filter(({ id }) => !existingPlaces.some((place) => place.id === id))
    return [...existingPlaces, ...(others ?? [])].filter(({ id }) => id)
  })

  // ---------- Topics ----------

  const topic = shallowRef<AiPreviewTopic>()
  const topicForm = useRecordForm({
    name: '专题',
    toForm: () => noTopic,
    save(form) {
      const { topicDate, ...texts } = textsIn(noTopic, form)
      // The form holds only the day. Unless that was changed, the record's own wording stays; a
      // chosen day is stored with slashes.
      if (topicDate !== dayOf(topic.value!)) topic.value!.topicDate = topicDate.replaceAll('-', '/')
      Object.assign(topic.value!, texts)
      setDirty()
    },
  })

  function editTopic(wanted: AiPreviewTopic) {
    topic.value = wanted
    topicForm.open('', { ...textsIn(noTopic, wanted), topicDate: dayOf(wanted) })
  }
  function addTopic() {
    preview.value.topics.push(newAiTopic(preview.value, target.id || halls.value[0]?.id))
    // Read back from the list, which gives the reactive object: changes to the plain one that was
    // pushed would not show.
    editTopic(preview.value.topics.at(-1)!)
  }
  async function removeTopic() {
    const { topics } = preview.value
    const { length } = topic.value!.schedules
    const question = {
      title: '删除专题',
      content: `确定删除「${topicTitle(topic.value!)}」及其 ${length} 条讲题？`,
      confirmText: '确认删除',
      tone: 'danger',
    } as const
    if (length && !(await hostDialog.confirm(question))) return
    topics.splice(topics.indexOf(topic.value!), 1)
    topicForm.close()
    setDirty()
  }
  const topicTitle = (one: AiPreviewTopic) => one.topicName || `专题 ${preview.value.topics.indexOf(one) + 1}`

  // The length counts too, since every holds for an empty list.
  const allFolded = computed(
    () => preview.value.topics.length > 0 && preview.value.topics.every(({ collapsed }) => collapsed),
  )
  const fold = (one: AiPreviewTopic) => void (one.collapsed = !one.collapsed)
  function foldAll() {
    const collapsed = !allFolded.value
    preview.value.topics.forEach((one) => (one.collapsed = collapsed))
  }

  // ---------- Talks ----------

  const item = shallowRef<AiPreviewScheduleItem>()
  const itemForm = useRecordForm({
    name: '讲题',
    toForm: () => noItem,
    save(form) {
      Object.assign(item.value!, textsIn(noItem, form))
      setDirty()
    },
  })

  function editItem(wanted: AiPreviewScheduleItem) {
    item.value = wanted
    itemForm.open('', textsIn(noItem, wanted))
  }
  function addItem(to: AiPreviewTopic) {
    to.collapsed = false
    to.schedules.push(newAiScheduleItem(to))
    editItem(to.schedules.at(-1)!)
  }
  /** Answers how many are gone. */
  function keepItems(isWanted: (one: AiPreviewScheduleItem) => unknown): number {
    const before = review.talkCount
    for (const one of preview.value.topics) one.schedules = one.schedules.filter(isWanted)
    if (review.talkCount < before) setDirty()
    // The count is computed, so it already tells the new number here: 10 before and 7 now answers
    // 3.
    return before - review.talkCount
  }
  function removeItem() {
    keepItems((one) => one !== item.value)
    itemForm.close()
  }
  function clearBlank() {
    // A title, a start or a speaker is enough to stay; a row with an end time alone is cleared.
    const gone = keepItems((one) => one.speechTopic || one.startTimeOnly || one.speakersText)
    if (gone) toastSuccess(`已清理 ${gone} 条空白行`)
    else showHostToast('未发现空白噪点行')
  }

  /** To the place where a problem lies; nowhere once that is gone. */
  function jumpTo(issue: AiPreviewIssue) {
    // An issue from before a new match points to objects that are no longer in the preview, so
    // nothing is found.
    const there = preview.value.topics.find((one) => one === issue.topic)
    if (!there) return
    review.tab = 'agenda'
    there.collapsed = false
    const talk = there.schedules.find((one) => one === issue.item)
    if (talk) editItem(talk)
    else editTopic(there)
  }

  return reactive({
    preview,
    halls,
    topicTitle,
    allFolded,
    fold,
    foldAll,
    clearBlank,
    jumpTo,
    topic,
    topicForm,
    editTopic,
    addTopic,
    removeTopic,
    itemForm,
    editItem,
    addItem,
    removeItem,
  })
}

export const { start: startReviewSheet, use: useReviewSheet } = sharedByPage(createReviewSheet)
