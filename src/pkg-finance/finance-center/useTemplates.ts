/*
 * Lists the evaluation templates and lets them be switched on or off, deleted, added and
 * corrected. The list is merged from two server lists and stays usable when one of them fails. The
 * two actions and the form reload that same list, from which the summary of active templates is
 * derived.
 */
import { computed, reactive, ref } from 'vue'
import { isSame } from '@/components/formMerge.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  deleteEvaluationTemplates,
  getEvaluationTemplate,
  listAllEvaluationTemplatesWithCriteria,
  listEvaluationTemplates,
  saveEvaluationTemplate,
  updateEvaluationTemplate,
  updateEvaluationTemplateStatus,
} from '@/services/api/evaluation.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { round2 } from '@/services/format/number.ts'
import { rowsOf } from '@/services/format/record.ts'
import {
  isOffSum,
  mergeTemplates,
  templateBody,
  templateFault,
  toTemplate,
  toTemplateForm,
  type EvaluationTemplate,
} from './templateForm.ts'

/** Either list will do, if need be. */
async function readTemplates() {
  // `allSettled` waits for both and doesn't reject, so the failure of one list can't discard the
  // other.
  const [paged, whole] = await Promise.allSettled([
    listEvaluationTemplates().then(({ page }) => rowsOf(page?.list)),
    listAllEvaluationTemplatesWithCriteria().then(({ list }) => rowsOf(list)),
  ])
  // With both lists gone an empty result would look like "no templates", so the first error is
  // passed on instead.
  if (paged.status === 'rejected' && whole.status === 'rejected') throw paged.reason
  // A rejected result has no `value` and counts as an empty list; the paged list stays first, the
  // whole one second.
  return mergeTemplates(...([paged, whole].map((one) => ('value' in one ? one.value : [])) as [[], []]))
}

/** What conferences are scored by, on the whole platform. */
export function useTemplates() {
  const list = useLoad(readTemplates)
  // One lock for switching and deleting, so the two share their busy state.
  const write = { lock: ref(false), reload: list.reload }

  const turn = useAction(
    async ({ id, status }: EvaluationTemplate) => {
      // The status is turned round from the row that was clicked: a truthy one is sent as 0,
      // otherwise 1.
      await updateEvaluationTemplateStatus(id, status ? 0 : 1)
      toastSuccess(status ? '评价模板已停用' : '评价模板已启用')
    },
    { failed: '评价模板状态修改失败', ...write },
  )
  const remove = useAction(
    async ({ id }: EvaluationTemplate) => {
      await deleteEvaluationTemplates([id])
      toastSuccess('评价模板已删除')
    },
    {
      ask: ({ itemName }) => ({
        title: '确认删除评价模板',
        content: `确定删除「${itemName}」及其下属细项？如该模板曾用于历史会议打分，建议优先使用停用开关而非物理删除。`,
        tone: 'danger',
      }),
      failed: '评价模板删除失败',
      ...write,
    },
  )

  const form = useRecordForm({
    name: '评价模板',
    async load(id) {
      const { evaluationTemplate, data } = await getEvaluationTemplate(id)
      // The template is accepted under either name; with neither, nothing is returned.
      const sent = evaluationTemplate ?? data
      return sent && toTemplate(sent)
    },
    toForm: (template?: EvaluationTemplate) => toTemplateForm(template, list.value?.length),
    wrong: templateFault,
    /** The total was summed up before a colleague changed a score. */
    clash: (value, seen, now) =>
      isSame(seen.criteriaList, now.criteriaList) || !isOffSum(value) ? '' : '细项已有变动，请核对大项总分',
    /** A second one would change the full score of every conference. */
    async alike({ itemName }) {
      // Read afresh instead of from `list`, which may lack a template that was added since it
      // loaded.
      const all = await readTemplates()
      return all.filter((one) => one.itemName === itemName.trim()).map(({ id }) => id)
    },
    async save(value, template) {
      // Without a template there is no id, and the same body builder serves adding and correcting.
      const body = templateBody(value, template?.id)
      await (template ? updateEvaluationTemplate(body) : saveEvaluationTemplate(body))
      toastSuccess(template ? '评价模板已更新' : '评价模板已新增')
    },
    reload: list.reload,
  })

  return reactive({
    list,
    turn,
    remove,
    form,
    summary: computed(() => {
      const on = (list.value ?? []).filter(({ status }) => status)
      // Rounded after adding up, since sums of decimals drift: 0.1 + 0.2 gives
      // 0.30000000000000004, shown as 0.3.
      const total = round2(on.reduce((sum, { totalScore }) => sum + totalScore, 0))
      return { on: on.length, total }
    }),
  })
}
