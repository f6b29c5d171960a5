/*
 * Edits the fee rules of a conference, previews the fees they lead to and applies them. Saving
 * stores the rules alone; previewing and applying both go through readRules, which reloads the
 * form and checks it again. Applying runs its own preview before it asks, so the question carries
 * current numbers. All three share one lock.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useAgreed } from '@/components/useAgreed.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  guestApplyServiceFeeRebuild,
  guestPreviewServiceFeeRebuild,
  guestVenueFeeRulesGet,
  guestVenueFeeRulesSave,
} from '@/services/api/expertFees.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { isOutage } from '@/services/request.ts'
import {
  buildFeeRulesPayload,
  DEFAULT_SCOPE,
  feeRulesClash,
  feeRulesFault,
  toFeePreview,
  toFeeRulesForm,
  venuesOf,
  type FeePreview,
  type VenueFeeRules,
} from './feeRules.ts'

/** What roles in the agenda are paid, and what experts would get by it. `changed`: fees are other ones now */
export function useFeeRules(page: PageState, changed: () => unknown) {
  const { activityId } = page
  const lock = ref(false)

  const form = useRecordForm({
    name: '费率规则',
    load: (id): Promise<VenueFeeRules> => guestVenueFeeRulesGet(id, page.at),
    toForm: toFeeRulesForm,
    wrong: feeRulesFault,
    clash: feeRulesClash,
    // Stores the rules without touching anyone's fee, as the toast says; fees change only through
    // apply.
    async save(typed) {
      await guestVenueFeeRulesSave(activityId, buildFeeRulesPayload(typed), page.at)
      toastSuccess('费率规则已保存（未重算）')
    },
    // The saved payload is laid over the record known before, so fields that the payload lacks are
    // kept.
    saved: (typed, sent) => ({ ...sent, ...buildFeeRulesPayload(typed) }),
    failed: '保存规则失败',
    lock,
    stays: true,
  })
  form.open(activityId)

  const preview = shallowRef<FeePreview>()
  /** Whose fee changes has to sign again */
  const resetSigned = ref(false)

  /** What was typed, over what others have saved meanwhile. */
  async function readRules() {
    // Without this throw a failed reload would let outdated rules go into a preview or a
    // recalculation.
    if (!(await form.reload({ quiet: true }))) throw new Error('读取费率规则失败')
    // Checked after the reload, because what was typed and what others saved may each be fine and
    // still clash once merged.
    const fault = feeRulesFault(form.value!)
    if (fault) throw new Error(fault)
    return buildFeeRulesPayload(form.value!)
  }
  async function simulate(rules: Awaited<ReturnType<typeof readRules>>) {
    // A preview takes the rules under draft names, whereas apply sends them under their own.
    const { defaultRules: draftDefaultRules, venueFeeRules: draftVenueFeeRules } = rules
    const draft = { activityId, draftDefaultRules, draftVenueFeeRules }
    const reply = await guestPreviewServiceFeeRebuild(draft, page.at).catch((error: unknown) => {
      // It only computes: a lost reply leaves no doubt
      throw isOutage(error) ? new Error('预览重算失败') : error
    })
    preview.value = toFeePreview(reply)
  }
  const look = useAction(async () => simulate(await readRules()), { lock, failed: '预览重算失败' })

  const agreed = useAgreed(readRules, '费率规则刚有更新，请重新预览')
  const apply = useAction(
    async () => {
      const rules = await agreed.still()
      const { updatedCount = 0 } = await guestApplyServiceFeeRebuild(
        { activityId, ...rules, resetSignedWhenFeeChanged: resetSigned.value },
        page.at,
      )
      toastSuccess(`已重算 ${updatedCount} 位专家`)
    },
    {
      lock,
      /** Begins with a new preview: the rules, or who has signed, may have changed since the last one */
      async ask() {
        // Must be taken before agreed.ask reads the rules again, since that reload may replace
        // form.sent. Taken afterwards, it would be compared with itself and no change by others
        // would ever show.
        const seen = form.sent!
        const rules = await agreed.ask()
        const news = feeRulesClash(form.value!, seen, form.sent!)
        if (news) throw new Outdated(news)
        // Fills preview.value, which the next line relies on. If it finds no fee to change, the
        // action ends before any question is put.
        await simulate(rules)
        const { changed, signed } = preview.value!
        if (!changed) throw new Outdated('按当前规则，没有专家的劳务费需要变动')
        // With 3 signed and resetSigned on, this reads 其中 3 位已签字，需重新签字。 With none signed it is the
        // number 0, which the fallback to an empty text below keeps out of the question.
        const signing =
          signed && `其中 ${signed} 位已签字，${resetSigned.value ? '需重新签字' : '签字状态不变'}。`
        return {
          title: '确认保存规则并重算劳务费',
          content: `将按当前 6 角色与会场规则重算 ${changed} 位专家劳务费（自动跳过已打款与已放弃）。${signing || ''}确认执行？`,
        }
      },
      failed: '执行重算失败',
      reload: changed,
    },
  )

  return reactive({
    form,
    preview,
    resetSigned,
    look,
    apply,
    scope: ref(DEFAULT_SCOPE),
    venues: computed(() => venuesOf(form.sent ?? {})),
  })
}
