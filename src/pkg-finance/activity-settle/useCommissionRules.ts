/*
 * Stores the profit ratio and the commission rules, either for the previewed members together or
 * for one member in a form. Both ways of writing a rule end in write, which fetches the member's
 * grants and sends them with the record and the change. Previews live in the figures: writeRules
 * reports what it wrote there through sawRules, and the form deletes the member's preview after
 * saving. The payment calls writeRules too, so that function takes no lock guard of its own and
 * relies on its callers for it.
 */
import { computed, reactive } from 'vue'
import { clashOf, isSame } from '@/components/formMerge.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  getActivityRolePermissions,
  listCommissionRoles,
  updateActivityStatus,
  updateCommissionRole,
} from '@/services/api/settlement.ts'
import { toastSuccess, toastWarning, type HostModalOptions } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, type Row } from '@/services/format/record.ts'
import {
  commissionRoleUpdate,
  percentToRate,
  ruleFault,
  ruleIn,
  ruleOf,
  ruleWords,
  toCommissionRole,
  toRuleForm,
  type CommissionRole,
} from './commissionRecords.ts'
import { roleCommissionAmount } from './commissions.ts'
import type { CommissionFigures } from './useCommissionFigures.ts'
import { useSettlement } from './useSettlement.ts'

/** The conference's ratio, and each member's rule. A rule is written into the member's record as it is now. */
export function useCommissionRules(figures: CommissionFigures) {
  const { page, lock } = useSettlement()
  const { reload } = figures

  const saveRatio = useAction(
    async () => {
      const rate = percentToRate(figures.percent)
      // Compared with null because a ratio of 0 is valid and would fail a plain truth test.
      if (rate === null) {
        toastWarning('请输入 0 ~ 100 之间的有效比例')
        return false
      }
      await lock.guard('保存利润分配比例')
      // If the check throws, nothing is sent; the figures hear of the new rate only after the
      // server took it.
      await figures.ratio.check()
      await updateActivityStatus(page.activityId, rate, page.at)
      figures.ratio.saw(rate)
      toastSuccess('利润分配比例已保存')
    },
    { failed: '保存利润分配比例失败', reload },
  )

  // One request serves all lookups. The function it returns throws for a member who has gone or
  // been paid, so a caller gets a record only while its rule may still change.
  async function readRecords() {
    const found = await listCommissionRoles(page.activityId, page.at)
    const records = new Map(rowsOf(found.page?.list).map((row) => [normalizeId(row.id), row]))
    return (id: string) => {
      const record = records.get(id)
      if (!record) throw new Outdated('该人员已不在本场名单中，请核对后再操作')
      const { commissionPaidStatus, username } = toCommissionRole(record)
      if (commissionPaidStatus === 1) throw new Outdated(`「${username}」的提成已发放，规则不再变动`)
      return record
    }
  }
  async function write(record: Row, change: Row) {
    const grants = await getActivityRolePermissions(normalizeId(record.id), page.at)
    await updateCommissionRole(
      commissionRoleUpdate({ ...record, activityId: page.activityId }, change, grants),
      page.at,
    )
  }
  /** What was previewed for these members */
  async function writeRules(roles: CommissionRole[]) {
    // Without this, a payment with no unsaved rules would still fetch the list.
    if (!roles.length) return
    const recordOf = await readRecords()
    const records = roles.map(({ id }) => recordOf(id)) // before any is written: one may be paid or gone
    const news = figures.newsOfRules(records.map(toCommissionRole))
    if (news) throw new Outdated(news)
    // One after another, each reported once written: if the third of five fails, the first two are
    // already known as saved and the last two were not sent.
    for (const [n, role] of roles.entries()) {
      await write(records[n]!, { ...ruleOf(role) })
      figures.sawRules([role])
    }
  }

  const saveAll = useAction(
    async () => {
      // Held before the writes, so the toast counts the members handed over, whatever
      // figures.unsaved has become by then.
      const changed = figures.unsaved
      await lock.guard('保存全部提成规则')
      await writeRules(changed)
      toastSuccess(`已保存 ${changed.length} 人提成规则`)
    },
    { failed: '保存规则失败，请重试', cut: 34, reload },
  )

  // ---------- One member's rule ----------

  const editor = useRecordForm({
    name: '提成规则',
    // The same lookup as for writing, so a member who has gone or been paid fails here already.
    load: async (id) => (await readRecords())(id),
    toForm: (record: Row = {}) => {
      const role = toCommissionRole(record)
      // A preview lies over the stored rule, so the form starts from what the member was last
      // shown with.
      return toRuleForm({ ...role, ...figures.previews.get(role.id) })
    },
    together: [['commissionType', 'percent', 'fixedAmount']],
    // A rule that is fine by itself may still clash with the others, so the whole list is judged
    // with this member swapped for the edited one.
    wrong(form, record) {
      const fault = ruleFault(form)
      if (fault) return fault
      const edited = { ...toCommissionRole(record!), status: form.status, ...ruleIn(form) }
      const { configurationValid, validationMessage } = figures.overviewOf(
        figures.roles.map((role) => (role.id === edited.id ? edited : role)),
      )
      return configurationValid ? '' : validationMessage
    },
    clash(form, ...records) {
      const [seen, now] = records.map((record) => ruleWords(toCommissionRole(record)))
      return clashOf('分成规则', ruleWords(ruleIn(form)), seen!, now!)
    },
    ask(): HostModalOptions | undefined {
      const { status, username } = toCommissionRole(editor.sent!)
      if (editor.value!.status === status) return undefined
      // The status is the stored one: 1 means the member works now, so the change switches that
      // off.
      const becomes = status === 1 ? '停用' : '恢复'
      return { content: `「${username}」的本场工作权限将同时${becomes}，确认继续？` }
    },
    async save(form, record) {
      const { status, workPlace, ...role } = toCommissionRole(record!)
      const rule = ruleIn(form)
      await lock.guard('保存提成规则')
      // Spreading false adds nothing, so only what differs from the record enters the change.
      // Editing the workplace alone leaves status and rule out; a changed rule goes in whole.
      await write(record!, {
        ...(form.status !== status && { status: form.status }),
        ...(form.workPlace.trim() !== workPlace && { workPlace: form.workPlace.trim() }),
        ...(!isSame(rule, ruleOf(role)) && rule),
      })
      // Left in place, the preview would cover the saved rule when the form is next opened.
      figures.previews.delete(normalizeId(record!.id))
      toastSuccess('人员提成规则已保存')
    },
    reload,
    failed: '读取授权或保存失败，已取消写入',
  })

  return reactive({
    saveRatio,
    saveAll,
    writeRules,
    editor,
    /** What the member in the form would get */
    editedAmount: computed(() =>
      editor.value && figures.overview && !ruleFault(editor.value)
        ? roleCommissionAmount(
            { ...editor.value, ...ruleIn(editor.value) },
            figures.overview.distributableProfit,
          )
        : 0,
    ),
  })
}

export type CommissionRules = ReturnType<typeof useCommissionRules>
