/*
 * Runs the sheet for one exam or questionnaire, from opening it to saving it. Opening fixes the
 * type for a new record, starts fetching the training settings and hands the id to the record
 * form, which gets its loading, checking and saving from here. `warnOfGate` and `save` share
 * `gatedThen`: the first has to run before the second, or the payload is built from an outdated
 * answer about the gate.
 */
import { computed, reactive, ref, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { getExam, saveExam, updateExam } from '@/services/api/exams.ts'
import { loadVideoCategories } from '@/services/api/hallVideos.ts'
import { loadTrainingSettings } from '@/services/api/training.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import type { Row } from '@/services/format/record.ts'
import type { Exam } from '../exam-model/exams.ts'
import {
  examPayload,
  newExamForm,
  toExamForm,
  turnExam,
  validateExamForm,
  type ExamForm,
} from './examForm.ts'

interface Options {
  page: PageState
  /** The exams of this name, as the backend has them now */
  findByName: (name: string) => Promise<Exam[]>
  reload: (how: { quiet: true }) => unknown
}

/** The sheet in which an exam or a questionnaire is written. */
export function useExamForm({ page, findByName, reload }: Options) {
  // The type asked for at opening; turning the form later changes `form.type` and leaves this as
  // it was.
  const type = ref(0)

  /** Whether the conference can ask for finished courses before an exam */
  const training = useLoad(() => loadTrainingSettings(page.activityId, page.at))
  const categories = useLoad(() => loadVideoCategories(page.activityId, page.at))
  // Without settings this isn't `false` but empty, and the payload treats the two differently:
  // unknown keeps a stored gate, `false` removes it.
  const gated = computed(() => training.value && training.value.liveNeedApply === 1)

  /** As it was known when somebody pressed "save": settings that arrive meanwhile take no gate away unasked */
  let gatedThen: boolean | undefined

  function warnOfGate(): HostModalOptions | undefined {
    const { value, sent } = form
    // Noted before the early return, since `save` needs it even when there is nothing to ask.
    gatedThen = gated.value
    if (gatedThen !== false || value?.type || Number(sent?.requireVideoFinish) !== 1) return undefined
    return {
      title: '关闭考前录播完课门禁',
      content: '本场未开启「直播需报名」，保存后将关闭考前录播完课门禁，确认继续？',
      confirmText: '确认保存',
    }
  }

  const form = useRecordForm({
    name: '考卷配置',
    async load(id) {
      const { exam, data } = await getExam(id, page.at)
      return exam ?? data
    },
    toForm: (sent?: Row) => (sent ? toExamForm(sent) : newExamForm(type.value)),
    wrong: validateExamForm,
    async save(exam, sent) {
      const { activityId, at } = page
      await (sent ? updateExam : saveExam)(examPayload(exam, activityId, gatedThen, sent), at)
      toastSuccess(sent ? '考卷配置已更新' : '已成功创建')
    },
    alike: async ({ name }) => (await findByName(name)).map(({ id }) => id),
    ask: warnOfGate,
    failed: '保存考卷失败',
    reload,
  })

  // The categories are fetched once the switch goes on and none are there yet; an exam without the
  // gate doesn't load them.
  watch(
    () => form.value?.requireVideoFinish,
    (on) => on && !categories.value && void categories.reload({ quiet: true }),
  )

  function open(exam: { id: string; type: number }) {
    // Set before `form.open`, because `toForm` reads it for a new record. Both loads are cleared
    // so that answers from an earlier opening don't count, and the form doesn't wait for the
    // settings.
    type.value = exam.type
    training.clear()
    categories.clear()
    void training.reload({ quiet: true })
    form.open(exam.id)
  }

  return reactive({
    form,
    type,
    training,
    gated,
    categories,
    open,
    // The cast takes a loaded form for granted, so call this only while one is there.
    turn: (to: number) => turnExam(form.value as ExamForm, to),
  })
}

export type ExamFormDesk = ReturnType<typeof useExamForm>
