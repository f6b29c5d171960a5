/*
 * Runs the score form and the report of one conference and draws a headline from them, the quality
 * summary and the net profit. Templates and stored scores arrive as the form's sent record, typed
 * scores are kept apart from it, and entered sums them up as they change. After a submit the
 * summary is loaded again, and the report too if it shows. Before start has opened the form, the
 * page's reload does nothing here.
 */
import { computed, reactive, ref, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  getEvaluationForm,
  getEvaluationReport,
  recalculateEvaluationSummary,
  submitEvaluation,
} from '@/services/api/evaluation.ts'
import { hostDialog, showHostToast, toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import type { Row } from '@/services/format/record.ts'
import {
  buildEvaluationSubmission,
  evaluationClash,
  evaluationFault,
  headlineOf,
  parseEvaluationForm,
  parseEvaluationReport,
  scoresOf,
  summarizeEvaluationForm,
  withSubmitted,
  type EvaluationForm,
} from './evaluation.ts'

interface Settlement {
  page: PageState
  /** What the server sums up: `value` absent while that's unknown */
  quality: { value?: { summary?: Row }; reload: (how: { quiet: true }) => unknown }
  /**
   * A function, so that the headline reads the profit of the moment and not the one at setup.
   */
  netProfit: () => number | undefined
}

/** How well the conference was delivered, scored and reported. What was entered stays until it's submitted. */
export function useEvaluation({ page, quality, netProfit }: Settlement) {
  const view = ref<'form' | 'report'>('form')
  /** Templates that are folded, in either view */
  const folded = reactive(new Set<string>())

  const report = useLoad(
    async ({ activityId, at }) => parseEvaluationReport(await getEvaluationReport(activityId, at)),
    () => ({ activityId: page.activityId, at: page.at }),
  )

  const form = useRecordForm({
    name: '评分',
    stays: true,
    load: async (id) => parseEvaluationForm(await getEvaluationForm(id, page.at)),
    toForm: (sent?: EvaluationForm) => scoresOf(sent?.groups ?? []),
    wrong: (scores, sent) => evaluationFault(sent!.groups, scores),
    clash: evaluationClash,
    // With 12 of 15 items rated, the question names 12/15 and 3 missing; a full form goes out
    // unasked. Since entered is declared further down, it can be read here only because this runs
    // after setup.
    ask(): HostModalOptions | undefined {
      const { ratedCount, totalCriteriaCount, unratedCount } = entered.value!
      if (!unratedCount) return undefined
      const missing = `仍有 ${unratedCount} 项未评，提成门禁需全量评完才自动放行`
      return {
        title: '尚有细项未打分',
        content: `当前已填 ${ratedCount}/${totalCriteriaCount} 项（${missing}）。是否先暂存已评项？`,
        confirmText: '暂存提交',
        cancelText: '继续补齐',
      }
    },
    async save(scores, sent) {
      // The templates decide what the scores belong to, so both go into the submission.
      const items = buildEvaluationSubmission(page.activityId, sent!.groups, scores)
      await submitEvaluation(page.activityId, items, page.at)
      toastSuccess('评分已提交并刷新汇总')
    },
    saved: withSubmitted,
    // Wrapped in a function because reloadSums is a const declared below; naming it directly would
    // throw during setup.
    reload: () => reloadSums(),
    failed: '提交评分失败',
  })
  const groups = computed(() => form.sent?.groups ?? [])
  const entered = computed(() =>
    form.value && groups.value.length ? summarizeEvaluationForm(groups.value, form.value) : undefined,
  )

  // The report is refreshed whenever one turns to it. The form is loaded again only while it has
  // no templates, so going back and forth leaves typed scores alone.
  watch(view, (now) => {
    if (now === 'report') void report.reload({ quiet: true })
    else if (!groups.value.length) void form.reload({ quiet: true }) // templates may be in use by now
  })

  // A hidden report leaves false in the list, which Promise.all passes through.
  const reloadSums = () =>
    Promise.all([quality.reload({ quiet: true }), view.value === 'report' && report.reload({ quiet: true })])

  // Goes further than a submit: the form is loaded again along with the sums.
  const recalculate = useAction(
    async () => {
      await recalculateEvaluationSummary(page.activityId, page.at)
      toastSuccess('评分汇总已重算')
    },
    { failed: '重算汇总失败', reload: () => Promise.all([reloadSums(), form.reload({ quiet: true })]) },
  )

  async function reset() {
    const question = {
      title: '重置当前评分录入',
      content: '将还原为最近一次从服务端读取的评分状态，未提交的改动会丢失。确认重置？',
    }
    // The form is looked at after the answer, since it may have gone while the question stood.
    if (!(await hostDialog.confirm(question)) || !form.value) return
    // No request is made: the scores come from the templates as last received, and are put into
    // the same object that the inputs are bound to.
    Object.assign(form.value, scoresOf(groups.value))
    showHostToast('已重置评分表单')
  }

  return reactive({
    view,
    folded,
    report,
    form,
    groups,
    recalculate,
    reset,
    fold: (templateId: string, away: boolean) =>
      void (away ? folded.add(templateId) : folded.delete(templateId)),
    /** Sums of what is entered; absent until the form has loaded, and without templates */
    entered,
    headline: computed(() =>
      headlineOf({
        entered: entered.value,
        isEntering: view.value === 'form',
        form: form.sent,
        report: report.value,
        summary: quality.value?.summary,
        netProfit: netProfit(),
      }),
    ),
    /** Neither the form nor the summary has come yet */
    unknown: computed(() => !form.value && !quality.value),
    /** When its tab shows */
    start: () => form.opened || form.open(page.activityId),
    /** With the rest of the page */
    reload: () =>
      form.opened &&
      Promise.all([form.reload({ quiet: true }), view.value === 'report' && report.reload({ quiet: true })]),
  })
}
