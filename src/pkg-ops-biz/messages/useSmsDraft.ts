/*
 * Keeps one text message while it is composed and derives from it what will go out. Signs and
 * templates load for the desk's account, and a watcher keeps the choice within what was loaded.
 * Recipients live as raw text in the inputs and are parsed again on change; people found by a
 * search add a map of own values, which counts only while it fits the chosen template and the
 * recipients. Plan and cost are computed from these same sources, so they change together. The
 * reactive object at the end unwraps the refs, so callers read draft.plan without .value.
 */
import { computed, reactive, shallowRef, watch } from 'vue'
import { useDraft } from '@/components/useDraft.ts'
import { useLoad } from '@/components/useLoad.ts'
import { listSmsSigns, listSmsTemplates } from '@/services/api/messages.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { lostReplies, UNSURE } from '@/services/lostReplies.ts'
import { useInputs } from './inputs.ts'
import type { MessageDesk } from './messageDesk.ts'
import { buildManualSendPlan, type SmsSendRow } from './smsPlan.ts'
import { extractPlaceholderNames, measureSms, parseRecipientMobiles, type SmsValues } from './smsTexts.ts'

const toTemplate = (row: Row) => ({
  ...textsOf(row, 'templateCode', 'templateName', 'templateContent', 'signName'),
  isGlobal: isOne(row.isGlobal),
})
export type SmsTemplate = ReturnType<typeof toTemplate>

const signOf = (entry: Row | string) => (typeof entry === 'string' ? entry.trim() : textOf(entry.signName))
/**
 * Drops empty texts and repeats but keeps the order, so the first sign stays the default: ['A',
 * '', 'B', 'A'] gives ['A', 'B'].
 */
const eachOnce = (texts: string[]) => [...new Set(texts.filter(Boolean))]

/** People chosen by an AI, with the values it found for them: they fit the template they were found for */
interface Audience {
  templateCode: string
  rows: ReadonlyMap<string, SmsValues>
  banner: string
}

/** A text message before it is sent: sign, template, values, recipients, and what it will cost. */
export function useSmsDraft(desk: MessageDesk) {
  const inputs = useInputs().sms

  // ---------- Sign and template ----------

  const signs = useLoad(async () => {
    const { list, data } = await listSmsSigns(desk.appid)
    return eachOnce((list ?? data ?? []).map(signOf))
  })
  const templates = useLoad(async () => {
    const { list, data } = await listSmsTemplates(desk.appid)
    return (list ?? data ?? []).map(toTemplate).filter(({ templateCode }) => templateCode)
  })

  const chosen = reactive({ sign: '', templateCode: '' })
  const template = computed(() =>
    templates.value?.find(({ templateCode }) => templateCode === chosen.templateCode),
  )
  // The template's own sign is on offer even when the sign list lacks it; otherwise the watcher
  // below would clear it after a reload.
  const signChoices = computed(() => eachOnce([...(signs.value ?? []), template.value?.signName ?? '']))
  // A template's sign wins over the one chosen before, the first listed sign comes last, and ''
  // means there is none yet.
  const usualSign = () => template.value?.signName || chosen.sign || signs.value?.[0] || ''

  // The code must be set first: usualSign reads the template computed from it and would otherwise
  // take the sign of the former one.
  function choose(templateCode: string) {
    chosen.templateCode = templateCode
    chosen.sign = usualSign()
  }
  /** A reload keeps what is chosen while it is on offer. */
  watch([() => signs.value, () => templates.value], () => {
    // Nothing is judged against a list that has no value yet. A loaded list without the chosen
    // code falls back to its first template, or to '' when it is empty.
    if (templates.value && !template.value) choose(templates.value[0]?.templateCode ?? '')
    if (signs.value && !signChoices.value.includes(chosen.sign)) chosen.sign = ''
    chosen.sign ||= usualSign()
  })

  // ---------- Recipients ----------

  const recipients = computed(() => parseRecipientMobiles(inputs.recipients))
  const audience = shallowRef<Audience>()
  const own = computed<Audience['rows']>(() => {
    const { templateCode, rows } = audience.value ?? {}
    // Without an audience templateCode is undefined, which equals no chosen string, so rows! is
    // not reached. One match is enough: with rows for A and B and only B still among the
    // recipients, the map stays.
    const fits = templateCode === chosen.templateCode && recipients.value.valid.some((one) => rows!.has(one))
    return fits ? rows! : new Map()
  })
  // An audience that no longer fits is forgotten for good, so switching back to its template
  // revives neither the values nor the banner.
  watch(own, ({ size }) => size || (audience.value = undefined))

  /** Answers how many there are now. */
  function setRecipients(mobiles: string[]) {
    const all = [...new Set(mobiles)]
    inputs.recipients = all.join('\n')
    return all.length
  }
  // Builds on the valid numbers only, so unusable entries in the text disappear as soon as people
  // are added.
  const addRecipients = (mobiles: string[]) => setRecipients([...recipients.value.valid, ...mobiles])

  function tidy() {
    const { valid, invalidCount } = recipients.value
    setRecipients(valid)
    toastSuccess(
      invalidCount
        ? `已保留 ${valid.length} 个有效号码，移除 ${invalidCount} 条无效`
        : `已去重整理 ${valid.length} 个号码`,
    )
  }

  interface Found {
    rows: SmsSendRow[]
    templateCode: string
    audienceLabel: string
    dndFilteredCount: number
  }
  function takeAudience(found: Found, mode: 'replace' | 'append') {
    const mobiles = found.rows.map(({ mobile }) => mobile)
    // Has to be read before the audience is replaced below, because own is derived from it.
    // Earlier people keep their values only if those still fit the current template.
    const before = mode === 'append' ? [...own.value] : []
    const count = mode === 'append' ? addRecipients(mobiles) : setRecipients(mobiles)
    const left = found.dndFilteredCount > 0 ? `（已自动剔除 DND 退订 ${found.dndFilteredCount} 人）` : ''
    // Later entries win in the Map, so someone found twice gets the newest values. The code comes
    // from the search and not from the current choice, which lets own reject rows found for
    // another template.
    audience.value = {
      templateCode: found.templateCode,
      rows: new Map([...before, ...found.rows.map((row) => [row.mobile, row.params] as const)]),
      banner: `精准圈人「${found.audienceLabel}」已回填 ${count} 人${left}`,
    }
    toastSuccess(`已回填 ${count} 人${left}`, 2400)
  }

  /** These have got it; whoever was typed meanwhile stays. */
  function markSent(mobiles: readonly string[]) {
    const sent = new Set(mobiles)
    setRecipients(recipients.value.valid.filter((mobile) => !sent.has(mobile)))
    // Remembers the values as they stand now, so hasNewValues no longer reports them: after 'May'
    // was sent, the field counts as new only once it holds something else.
    for (const name of names.value) inputs.sentValues[name] = inputs.values[name] ?? ''
  }

  const hasRecipients = () => inputs.recipients.trim() !== ''
  const hasNewValues = () =>
    names.value.some((name) => inputs.values[name]?.trim() && inputs.values[name] !== inputs.sentValues[name])
  useDraft(() => hasRecipients() || hasNewValues(), {
    get title() {
      return hasRecipients() ? '放弃已填写的接收人' : '放弃已填写的模板变量'
    },
    get content() {
      return lostReplies.send.value ? UNSURE : '短信还没有发送。'
    },
  })

  // ---------- What goes out ----------

  const names = computed(() => extractPlaceholderNames(template.value?.templateContent ?? ''))
  const plan = computed(() =>
    buildManualSendPlan({
      validMobiles: recipients.value.valid,
      templateVars: names.value,
      fixedParamMap: inputs.values,
      aiResolvedRowsMap: own.value,
    }),
  )
  // The total is compared with the balance in short: 100 against a balance of 100 is enough, and a
  // balance that isn't a number holds nothing up.
  const cost = computed(() =>
    measureSms({
      sign: chosen.sign,
      content: template.value?.templateContent ?? '',
      mobiles: recipients.value.valid,
      fixed: inputs.values,
      own: own.value,
    }),
  )

  return reactive({
    inputs,
    signs,
    templates,
    chosen,
    template,
    signChoices,
    choose,
    recipients,
    addRecipients,
    markSent,
    tidy,
    takeAudience,
    names,
    plan,
    cost,
    banner: computed(() => audience.value?.banner),
    clearRecipients: () => void (inputs.recipients = ''),
    /** All get the same values again */
    dropAudience: () => void (audience.value = undefined),
    // The balance reloads quietly in any case; how applies to signs and templates only.
    reload: (how?: { quiet: boolean }) =>
      Promise.all([desk.balance.reload({ quiet: true }), signs.reload(how), templates.reload(how)]),
    short: computed(() => typeof desk.balance.value === 'number' && cost.value.total > desk.balance.value),
  })
}
export type SmsDraft = ReturnType<typeof useSmsDraft>
