/*
 * Decides whether a manual send can go out as one shared text or needs a row for each person.
 * `buildManualSendPlan` only computes: it returns a plan or a refusal with its message, and leaves
 * its input unchanged.
 */
import type { SmsValues } from './smsTexts.ts'

export interface SmsSendRow {
  mobile: string
  params: SmsValues
}

interface PlanInput {
  validMobiles: readonly string[]
  templateVars: readonly string[]
  fixedParamMap: SmsValues
  /** People's own values; whoever has an entry is matched */
  aiResolvedRowsMap: ReadonlyMap<string, SmsValues>
}

/**
 * Check `ok` first, then `mode`. `unmatchedCount` is the number of recipients without an entry,
 * not of missing values.
 */
export type ManualSendPlan =
  | { ok: true; mode: 'mobiles'; mobiles: readonly string[]; templateParam: string }
  | { ok: true; mode: 'rows'; rows: SmsSendRow[]; personalizedCount: number; fallbackCount: number }
  | { ok: false; missingVars: string[]; unmatchedCount: number; message: string }

/** One text for all, or each with values of their own; refused while a placeholder would stay empty. */
export function buildManualSendPlan(input: PlanInput): ManualSendPlan {
  const { validMobiles: mobiles, templateVars: names, fixedParamMap, aiResolvedRowsMap: own } = input
  // Keeps only names the template uses, so surplus fixed values never get into the plan.
  const fixed = Object.fromEntries(names.map((name) => [name, fixedParamMap[name]?.trim() ?? '']))
  const missingVars = names.filter((name) => !fixed[name])
  const fallbackCount = mobiles.filter((mobile) => !own.has(mobile)).length
  const refused = (missing: string[], message: string) =>
    ({ ok: false, missingVars: missing, unmatchedCount: fallbackCount, message }) as const

  // An empty list of numbers ends up here too, as 0 equals 0.
  if (!names.length || fallbackCount === mobiles.length) {
    if (missingVars.length) return refused(missingVars, `请填写模板变量：${missingVars[0]}`)
    return { ok: true, mode: 'mobiles', mobiles, templateParam: JSON.stringify(fixed) }
  }
  // People without an entry have nothing but the fixed values, so one gap there stops the send. If
  // everybody has an entry, gaps are left for the loop to judge.
  if (fallbackCount && missingVars.length) {
    const whom = `接收列表含 ${fallbackCount} 位手动/勾选号码`
    return refused(missingVars, `${whom}，请补全兜底变量：${missingVars[0]}`)
  }
  const rows: SmsSendRow[] = []
  for (const mobile of mobiles) {
    const values = own.get(mobile)
    // `||` makes a blank own value fall back to the fixed one, while an own "2" beats a fixed "1".
    const params = Object.fromEntries(names.map((name) => [name, values?.[name]?.trim() || fixed[name]!]))
    const missing = names.find((name) => !params[name])
    if (missing) return refused([missing], `号码 ${mobile} 缺少变量 ${missing}，请填写固定兜底变量`)
    rows.push({ mobile, params })
  }
  return { ok: true, mode: 'rows', rows, personalizedCount: mobiles.length - fallbackCount, fallbackCount }
}
