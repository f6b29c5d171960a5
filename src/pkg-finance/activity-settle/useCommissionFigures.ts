import { computed, reactive, ref, watch } from 'vue'
import { clashOf, isSame } from '@/components/formMerge.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useSeen } from '@/components/useSeen.ts'
import { chooseAction, showHostToast, toastWarning } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { toRatePercent } from '../books/deliveryGrades.ts'
import {
  percentToRate,
  ruleOf,
  ruleWords,
  type CommissionRole,
  type CommissionRule,
} from './commissionRecords.ts'
import {
  applyCommissionScheme,
  commissionTemplates,
  computeCommissionOverview,
  isCommissionPaid,
  qualityGateOf,
  type SchemeKey,
} from './commissions.ts'
import { readProfitRate, useSettlement } from './useSettlement.ts'

/** Who gets what: by the ratio as it is typed, and the scheme as it is previewed. */
export function useCommissionFigures() {
  const settlement = useSettlement()
  const stored = computed(() => settlement.commissions.value)

  /** Of the profit, in percent */
  const percent = ref('')
  const inPercent = (rate: number) => `${toRatePercent(rate, 2)}%`
  /** What is stored while another one is typed */
  const ratio = useSeen(
    () => readProfitRate(settlement.page),
    (seen, now) => clashOf('利润分配比例', inPercent(profitRate.value), inPercent(seen), inPercent(now)),
  )
  watch(
    () => stored.value?.profitRate,
    (rate, before) => {
      const isTyped = before !== undefined && ![before, rate].includes(percentToRate(percent.value) ?? NaN)
      if (rate === undefined || isTyped) return
      percent.value = String(toRatePercent(rate, 2))
      ratio.saw(rate)
    },
    { immediate: true },
  )
  const profitRate = computed(() => percentToRate(percent.value) ?? stored.value?.profitRate ?? 0)

  // ---------- Rules that a scheme proposes ----------

  const logs = computed(() => stored.value?.paymentLogs ?? [])
  const isPaid = (role: CommissionRole) => isCommissionPaid(role, logs.value)

  /** By member, where the stored rule is another one */
  const previews = ref(new Map<string, CommissionRule>())
  /** What was stored when they were proposed, or has been told or saved here since */
  let seen = new Map<string, CommissionRule>()
  function sawRules(roles: readonly CommissionRole[]) {
    for (const role of roles) seen.set(role.id, ruleOf(role))
  }
  const roles = computed(() =>
    (stored.value?.roles ?? []).map((role) => ({ ...role, ...previews.value.get(role.id) })),
  )
  function preview(rules: Map<string, CommissionRule>) {
    const changes = (role: CommissionRole) =>
      rules.has(role.id) && !isPaid(role) && !isSame(rules.get(role.id), ruleOf(role))
    const changed = (stored.value?.roles ?? []).filter(changes)
    previews.value = new Map(changed.map(({ id }) => [id, rules.get(id)!]))
  }
  /** Whoever reloads the page is rid of them at once; loading after a write, they stay until they are saved. */
  let staying = false
  watch(
    () => settlement.commissions.reloading,
    (begins) => begins && !staying && previews.value.clear(),
    { flush: 'sync' },
  )
  watch(stored, () => preview(previews.value), { flush: 'sync' })

  async function chooseScheme() {
    const chosen = await chooseAction({
      title: '选择提成方案模板',
      subtitle: '套用后仅作用于「参与分成且未发放」人员，预览确认无误后点击「保存全部规则」生效。',
      actions: commissionTemplates,
    })
    if (chosen !== null) propose(commissionTemplates[chosen]!.key)
  }
  function propose(key: SchemeKey) {
    const { updated, affectedCount } = applyCommissionScheme(roles.value, key, logs.value)
    if (!affectedCount) return void toastWarning('没有可调整的参与分成且未发放人员')
    const known = new Map([...seen].filter(([id]) => previews.value.has(id))) // behind a preview nobody sees a newer one
    seen = new Map(stored.value?.roles.map((role) => [role.id, known.get(role.id) ?? ruleOf(role)]))
    preview(new Map(updated.map((role) => [role.id, ruleOf(role)])))
    showHostToast(`已预览套用到 ${affectedCount} 人，请点击保存全部规则`, { duration: 2400 })
  }
  /** What colleagues have made of rules that are previewed here, in words. It's said once. */
  function newsOfRules(now: CommissionRole[]): string {
    const changed = now.filter(({ id, ...role }) =>
      [seen, previews.value].every((rules) => !isSame(rules.get(id), ruleOf(role))),
    )
    sawRules(changed)
    const [one, ...others] = changed
    if (!one) return ''
    const names = changed.map(({ username }) => username)
    const change = others.length ? '已有变动' : `已变为「${ruleWords(one)}」`
    return `${namesInQuestion(names, '人')}的分成规则${change}，请核对后再操作`
  }

  const overviewOf = (some: CommissionRole[]) =>
    computeCommissionOverview({
      profitBase: settlement.totals!,
      profitRate: profitRate.value,
      roles: some,
      paymentLogs: logs.value,
    })

  /** Answers which of the parts have loaded. */
  async function reload(...parts: { reload: (how: { quiet: true }) => Promise<boolean> }[]) {
    staying = true
    const loaded = await Promise.all(parts.map((part) => part.reload({ quiet: true })))
    staying = false
    return loaded
  }
  /** Before money goes out: all that it depends on, as it is now */
  async function loadAnew() {
    const parts = [settlement.commissions, settlement.ledger, settlement.quality]
    const loaded = await reload(...parts)
    const missing = parts.find((_, n) => !loaded[n])
    if (missing) throw missing.error
  }

  /** Absent until ledger, ratio, staff and payments have all loaded */
  const overview = computed(() => (stored.value && settlement.totals ? overviewOf(roles.value) : undefined))

  /** Whose rule is previewed and not saved */
  const unsaved = computed(() => roles.value.filter(({ id }) => previews.value.has(id)))
  /** "35%" while it's only typed */
  const unsavedPercent = computed(() =>
    profitRate.value === stored.value?.profitRate ? '' : inPercent(profitRate.value),
  )
  useDraft(() => unsaved.value.length > 0 || unsavedPercent.value !== '')

  return reactive({
    percent,
    ratio,
    roles,
    logs,
    isPaid,
    previews,
    newsOfRules,
    sawRules,
    chooseScheme,
    overview,
    overviewOf,
    loadAnew,
    reload: () => reload(settlement.commissions),
    /** As a whole, for `ListState` */
    list: computed(() => {
      const failed = [settlement.commissions, settlement.ledger].find(({ state }) => state === 'failed')
      const state = overview.value ? 'filled' : failed ? 'failed' : 'loading'
      return { state, error: failed?.error, reload: settlement.reload }
    }),
    unsaved,
    unsavedPercent,
    /** Absent while nobody knows how good the delivery was */
    gate: computed(() => settlement.quality.value && qualityGateOf(settlement.quality.value.summary)),
  })
}

export type CommissionFigures = ReturnType<typeof useCommissionFigures>
