/*
 * Turns the fee rules of a conference into texts to type in, and back into numbers for the server.
 * A form has one scope for the default and one for each hall, each with a text per agenda role; it
 * is checked and compared in that shape before a payload is built from it. A blank text means not
 * set, and stays distinct from '0' throughout. The preview is separate: it only shapes what the
 * server says the rules would change.
 */
import { clashFrom, newsOfYuan } from '@/components/formMerge.ts'
import { normalizeId } from '@/services/format/id.ts'
import { readYuan, toNumberOr } from '@/services/format/number.ts'
import { countOf, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { agendaRoles, type AgendaRoleKey } from '../experts/roles.ts'
import { isAmount, WRONG_AMOUNT } from './feeLedger.ts'

/** What a role in the agenda is paid, in yuan. */
export const feeRoles = agendaRoles.map(({ key, of, label }) => ({
  key,
  label: `${of === 'topic' ? '专题' : '讲题'}${label}`,
}))
/**
 * Both directions run over these keys, so a role added to `agendaRoles` gains a field in the form
 * and an entry in the payload.
 */
const keys = feeRoles.map(({ key }) => key)

/** Holds in every hall without an amount of its own */
export const DEFAULT_SCOPE = '__default__'

/** As typed, by hall */
type FeeRulesForm = Record<string, Record<AgendaRoleKey, string>>

export interface VenueFeeRules {
  defaultRules?: Row
  venueFeeRules?: Record<string, Row>
  places?: Row[]
}

export const venuesOf = ({ places }: VenueFeeRules) =>
  rowsOf(places).map((place) => ({ id: normalizeId(place.id), name: textOf(place.name) || '分会场' }))

export function toFeeRulesForm(sent: VenueFeeRules = {}): FeeRulesForm {
  // Later entries win: a listed hall begins without rules, and those in `venueFeeRules` replace
  // that. Halls found only there stay, so that saving doesn't lose their amounts. With hall 1
  // listed and rules for hall 9, the scopes are the default, 1 and 9.
  const scopes = {
    [DEFAULT_SCOPE]: sent.defaultRules,
    ...Object.fromEntries(venuesOf(sent).map(({ id }) => [id, {}])),
    ...sent.venueFeeRules,
  }
  return Object.fromEntries(
    Object.entries(scopes).map(([scope, rules]) => [scope, textsOf(rules ?? {}, ...keys)]),
  )
}

/**
 * Blank texts are left out here because `isAmount` refuses them, though they are allowed.
 */
const typedIn = (rules: FeeRulesForm[string]) => Object.values(rules).filter((text) => text.trim())
export const hasRules = (rules: FeeRulesForm[string]) => typedIn(rules).length > 0
/**
 * `every` is true for an empty list, so a hall without amounts isn't wrong.
 */
export const isWrong = (rules: FeeRulesForm[string]) => !typedIn(rules).every(isAmount)

export const feeRulesFault = (form: FeeRulesForm) => (Object.values(form).some(isWrong) ? WRONG_AMOUNT : '')

/** The amounts that a colleague has changed, too */
export function feeRulesClash(form: FeeRulesForm, ...records: [seen: VenueFeeRules, now: VenueFeeRules]) {
  // Both records take the form's shape, so that texts meet texts. A hall or role that one of them
  // lacks counts as blank.
  const [seen, now] = records.map(toFeeRulesForm) as [FeeRulesForm, FeeRulesForm]
  // Only listed halls have a name here; for the default scope the clash shows just the role.
  const halls = new Map(venuesOf(records[1]).map(({ id, name }) => [id, `「${name}」`]))
  return clashFrom(
    ...Object.entries(form).flatMap(([scope, rules]) =>
      feeRoles.map(({ key, label }) =>
        newsOfYuan(
          `${halls.get(scope) ?? ''}${label}费率`,
          rules[key],
          seen[scope]?.[key] ?? '',
          now[scope]?.[key] ?? '',
        ),
      ),
    ),
  )
}

/** An amount that is null counts as not set; a hall without any follows the default. */
export function buildFeeRulesPayload(form: FeeRulesForm) {
  // '0' becomes the number 0, a fee of nothing, while a blank becomes null.
  const toRules = (rules: FeeRulesForm[string]) =>
    Object.fromEntries(keys.map((key) => [key, rules[key].trim() ? readYuan(rules[key]) : null]))
  // The default is taken out first because it is sent even when blank. A hall goes along only with
  // an amount of its own, and then with null for its other roles.
  const { [DEFAULT_SCOPE]: everywhere, ...halls } = form
  const own = Object.entries(halls).filter(([, rules]) => hasRules(rules))
  return {
    defaultRules: toRules(everywhere!),
    venueFeeRules: Object.fromEntries(own.map(([id, rules]) => [id, toRules(rules)])),
  }
}

// ---------- What they would change ----------

export type FeePreview = ReturnType<typeof toFeePreview>

/**
 * Totals and counts come from the summary and aren't added up from the items, which may be fewer:
 * those whose fee stays the same are dropped after both sides have become numbers.
 */
export function toFeePreview({ summary = {}, items }: { summary?: Row; items?: Row[] }) {
  const amountOf = (value: unknown) => toNumberOr(value, 0)
  return {
    changed: countOf(summary.changedCount),
    oldTotal: amountOf(summary.totalOldFee),
    newTotal: amountOf(summary.totalNewFee),
    delta: amountOf(summary.totalDelta),
    paid: countOf(summary.skippedPaidCount),
    abandoned: countOf(summary.skippedAbandonedCount),
    /** Their fee changes after they have signed for it */
    signed: countOf(summary.willResetSignCount),
    items: rowsOf(items)
      .map(({ name, guestName, oldFee, newFee }) => ({
        name: textOf(name) || textOf(guestName) || '专家',
        oldFee: amountOf(oldFee),
        newFee: amountOf(newFee),
      }))
      .filter(({ oldFee, newFee }) => oldFee !== newFee),
  }
}
