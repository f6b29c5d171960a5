import { reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  deleteBadgePrintRules,
  getBadgePrintRule,
  listAllBadgePrintRules,
  listBadgePrintRules,
  saveBadgePrintRule,
  updateBadgePrintRule,
} from '@/services/api/badges.ts'
import { silent } from '@/services/api/options.ts'
import { hostDialog, toastSuccess } from '@/services/feedback.ts'
import type { Row } from '@/services/format/record.ts'
import { optionsOf } from '@/services/request.ts'
import {
  buildBadgeRulePayload,
  newBadgePrintRule,
  toBadgePrintRule,
  type BadgePrintRule,
} from './badgeRule.ts'
import { useBadgeCenter } from './useBadgeCenter.ts'

/** A rule in the form; `loaded`: as the backend sent it; `before`: as the form began */
const draftOf = (rule: BadgePrintRule, loaded?: Row) => ({
  rule: reactive(rule),
  before: JSON.stringify(rule),
  loaded,
})

/** The conference's template rules, and the form for one of them. */
export function useBadgeRules() {
  const center = useBadgeCenter()
  const { activityId } = center.page
  const quietly = () => optionsOf(center.at, silent)

  const list = usePagedList({
    async load(at) {
      if (!activityId) return undefined
      const some = listBadgePrintRules({ activityId, ...at }, quietly())
      const reply = await some.catch((): typeof some => listAllBadgePrintRules(activityId, quietly()))
      const { list: rows, totalCount } = reply.page ?? { list: reply.list }
      return { list: rows?.map(toBadgePrintRule), totalCount }
    },
    key: ({ id }: BadgePrintRule) => id,
    limit: 100,
  })
  void list.reload()

  function reload() {
    void list.reload({ quiet: true })
    void center.roster.list.reload({ quiet: true }) // it names everybody's template
  }

  // ---------- One rule ----------

  const formOpen = ref(false)
  /** "" for a new one */
  const editedId = ref('')
  const edited = useLoad(
    async (id) => {
      if (!id) return draftOf(newBadgePrintRule(center.channels, center.templates.list.rows))
      const { rule: loaded } = await getBadgePrintRule(id, quietly())
      if (!loaded) throw new Error('规则不存在或已删除')
      return draftOf(toBadgePrintRule(loaded), loaded)
    },
    () => editedId.value,
  )

  function openForm(id = '') {
    edited.clear()
    editedId.value = id
    formOpen.value = true
    void edited.reload()
  }

  /** Back to the list. Answers whether it went: what was typed isn't dropped without a question. */
  async function leaveForm() {
    const { rule, before } = edited.value ?? {}
    const question = {
      title: '放弃未保存的规则',
      content: '已填写的内容还没有保存。',
      confirmText: '放弃',
      cancelText: '继续填写',
    }
    if (rule && JSON.stringify(rule) !== before && !(await hostDialog.confirm(question))) return false
    formOpen.value = false
    return true
  }

  const changing = ref(false)

  const saveBadgeRule = useAction(
    async () => {
      const { rule, loaded } = edited.value!
      const template = center.templates.list.rows.find(({ id }) => id === rule.templateId)
      const payload = buildBadgeRulePayload(rule, activityId, template, loaded)
      await (loaded ? updateBadgePrintRule : saveBadgePrintRule)(payload, center.at)
      toastSuccess(loaded ? '规则已更新' : '规则已保存')
      formOpen.value = false
      reload()
    },
    { failed: '保存规则失败', lock: changing, recheck: reload },
  )

  const deleteBadgeRule = useAction(
    async ({ id }: BadgePrintRule) => {
      await deleteBadgePrintRules([id], center.at)
      toastSuccess('规则已删除')
      reload()
    },
    {
      ask: ({ id, ruleName }) => ({
        title: '删除模板匹配规则',
        content: `确定永久删除规则「${ruleName || id}」？删除后对应人员将回退至下一优先级规则或默认模板。`,
        confirmText: '确认删除',
        confirmColor: '#DC2626',
      }),
      failed: '删除失败',
      lock: changing,
      recheck: reload,
    },
  )

  return reactive({
    ...{ list, formOpen, editedId, edited, openForm, leaveForm },
    ...{ changing, saveBadgeRule, deleteBadgeRule },
  })
}

export type BadgeRules = ReturnType<typeof useBadgeRules>
