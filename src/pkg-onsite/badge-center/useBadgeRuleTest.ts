/*
 * Asks the backend which template rule matches one registration order. The order under test lives
 * in the center's shared trial object, and the result is dropped whenever another order is set
 * through setOrder. Picking somebody from the roster sets the order first and then runs the same
 * match as a typed id.
 */
import { reactive, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { testMatchBadgePrintRule } from '@/services/api/badges.ts'
import { openHostActionSheet } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { badgeTypeLabel, type BadgeRosterEntry } from './badgeModel.ts'
import { toBadgeRuleMatchResult, type BadgeRuleMatchResult } from './badgeRule.ts'
import { useBadgeCenter } from './useBadgeCenter.ts'

const nameOf = ({ contact }: BadgeRosterEntry) => contact || '参会人'

/** Asks which template somebody would get. */
export function useBadgeRuleTest() {
  const center = useBadgeCenter()
  const { trial } = center
  const result = shallowRef<BadgeRuleMatchResult>()

  /** What was found holds for one order only. */
  function setOrder(applyOrderId: string, person = '') {
    Object.assign(trial, { applyOrderId, person })
    result.value = undefined
  }

  const runRuleTestMatch = useAction(
    async () => {
      const typed = trial.applyOrderId
      const applyOrderId = normalizeId(typed)
      // Cleared before the check, so a blank id or a failed request leaves no earlier match on
      // show.
      result.value = undefined
      if (!applyOrderId) throw new Error('请输入报名订单 ID')
      const query = { activityId: center.page.activityId, applyOrderId }
      const reply = await testMatchBadgePrintRule(query, center.page.at)
      // The raw text is compared, not the normalized id: a reply for an order that has been
      // replaced meanwhile is discarded.
      if (typed === trial.applyOrderId) result.value = toBadgeRuleMatchResult(reply.result ?? {})
    },
    { failed: '试算匹配失败' },
  )

  /** One of the first people in the roster. */
  async function pickTestSample() {
    const people = center.roster.list.rows.slice(0, 6)
    const actions = people.map((person) => ({
      label: `${nameOf(person)} · ${person.applyActivityChannelConfigName || badgeTypeLabel(person.badgeType)}`,
    }))
    // No pick becomes -1, which finds nobody; with ?? instead of || the first person, index 0,
    // still counts.
    const picked = people[(await openHostActionSheet({ title: '从名单快选', actions })) ?? -1]
    if (!picked) return
    setOrder(picked.id, `${nameOf(picked)}（${picked.applyActivityChannelConfigName || '标准通道'}）`)
    await runRuleTestMatch()
  }

  return reactive({ result, setOrder, runRuleTestMatch, pickTestSample })
}
