/*
 * Lists the template rules of one activity and saves or deletes them. The form takes its defaults
 * and its check from the center's channels and loaded templates. Saving and deleting share the
 * changing lock and a reload that covers the roster as well as the rules. The list's loader also
 * serves the form when it looks for a rule equal to the one typed.
 */
import { reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  deleteBadgePrintRules,
  getBadgePrintRule,
  listAllBadgePrintRules,
  listBadgePrintRules,
  saveBadgePrintRule,
  updateBadgePrintRule,
} from '@/services/api/badges.ts'
import { toastSuccess } from '@/services/feedback.ts'
import type { Row } from '@/services/format/record.ts'
import {
  badgeRuleFault,
  badgeRulePayload,
  newBadgePrintRule,
  toBadgePrintRule,
  type BadgePrintRule,
} from './badgeRule.ts'
import { useBadgeCenter } from './useBadgeCenter.ts'

/** The conference's template rules, and the form for one of them. */
export function useBadgeRules() {
  const center = useBadgeCenter()
  const { activityId } = center.page

  async function loadPage(range: { page: number; limit: number }) {
    // Without an activity there is nothing to ask for, and find below turns this undefined into an
    // empty list.
    if (!activityId) return undefined
    const quiet = center.page.at
    const some = listBadgePrintRules({ activityId, ...range }, quiet)
    // If the paged request fails for whatever reason, the unpaged one is tried; a failure of that
    // one reaches the caller.
    const reply = await some.catch((): typeof some => listAllBadgePrintRules(activityId, quiet))
    // A reply without a page carries its rows directly in list, and totalCount stays undefined.
    const { list: rows, totalCount } = reply.page ?? { list: reply.list }
    return { list: rows?.map(toBadgePrintRule), totalCount }
  }
  const list = usePagedList({ load: loadPage, key: ({ id }: BadgePrintRule) => id, limit: 100 })
  void list.reload()

  function reload() {
    void list.reload({ quiet: true })
    void center.roster.list.reload({ quiet: true }) // it names everybody's template
  }

  const changing = ref(false)

  const form = useRecordForm({
    name: '规则',
    load: async (id) => (await getBadgePrintRule(id, center.page.at)).rule,
    toForm: (sent?: Row) =>
      sent ? toBadgePrintRule(sent) : newBadgePrintRule(center.channels, center.templates.list.rows),
    // The check gets the chosen template as well, or undefined if its id isn't among the loaded
    // rows.
    wrong: (rule) =>
      badgeRuleFault(
        rule,
        center.templates.list.rows.find(({ id }) => id === rule.templateId),
      ),
    async save(rule, sent) {
      // A record that was loaded before means an update; without one the rule is new.
      const send = sent ? updateBadgePrintRule : saveBadgePrintRule
      await send(badgeRulePayload(rule, activityId, sent), center.page.at)
      toastSuccess(sent ? '规则已更新' : '规则已保存')
    },
    async find(rule) {
      const { list: rows = [] } = (await loadPage({ page: 1, limit: 100 })) ?? {}
      // Two rules are the same when their payloads match with the id blanked, as a rule just typed
      // has no id to compare. Both sides pass through badgeRulePayload, so differences that it
      // leaves out don't count.
      const says = (one: BadgePrintRule) => JSON.stringify({ ...badgeRulePayload(one, activityId), id: '' })
      return rows.find((one) => says(one) === says(rule))?.id
    },
    reload,
    lock: changing,
  })

  const deleteBadgeRule = useAction(
    async ({ id }: BadgePrintRule) => {
      await deleteBadgePrintRules([id], center.page.at)
      toastSuccess('规则已删除')
    },
    {
      ask: ({ id, ruleName }) => ({
        title: '删除模板匹配规则',
        content: `确定永久删除规则「${ruleName || id}」？删除后对应人员将回退至下一优先级规则或默认模板。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除失败',
      lock: changing,
      reload,
    },
  )

  return reactive({ list, form, changing, deleteBadgeRule })
}

export type BadgeRules = ReturnType<typeof useBadgeRules>
