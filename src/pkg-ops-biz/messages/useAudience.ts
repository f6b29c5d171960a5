/*
 * Asks the service which people of a conference fit the chosen audience and hands them to the SMS
 * draft. The request is computed from the choices made here, the desk's account and the draft's
 * template and values. An answer is shown only while that request is still the one it was given
 * for. The calls go `open`, `resolve`, `apply`; `open` refuses without a template, and `apply`
 * needs a current `result`.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useChannels } from '@/components/useChannels.ts'
import { resolveSmsAudience } from '@/services/api/messages.ts'
import { toastWarning } from '@/services/feedback.ts'
import { normalizeSmsAudienceResult, smsAudiencePresets, type SmsAudienceResult } from './audience.ts'
import type { MessageDesk } from './messageDesk.ts'
import type { SmsValues } from './smsTexts.ts'
import type { SmsDraft } from './useSmsDraft.ts'

/** The people of a conference whom a message concerns, each with the values that it needs. */
export function useAudience(desk: MessageDesk, draft: SmsDraft) {
  const opened = ref(false)
  const channels = useChannels(desk.page)
  const wanted = reactive({ type: 'unsigned_users', channelId: '', name: '', unit: '', skipsDedup: false })

  // `wanted.type` must be the value of one of the presets, or the reads of `preset.value` below
  // fail.
  const preset = computed(() => smsAudiencePresets.find(({ value }) => value === wanted.type)!)
  const choosesChannel = computed(() => preset.value.supportsChannel && channels.list.length > 0)

  // Blank choices become undefined, which JSON leaves out. A channel picked earlier stays in
  // `wanted` when the preset changes, but is sent only where the preset supports one.
  const request = computed(() => {
    const { templateCode, templateName, templateContent } = draft.template ?? {}
    const values = draft.names.map((name) => [name, draft.inputs.values[name]?.trim()])
    return {
      activityId: desk.page.activityId,
      appid: desk.appid,
      audienceType: wanted.type,
      audienceLabel: preset.value.label,
      channelId: (choosesChannel.value && wanted.channelId) || undefined,
      nameFilter: wanted.name.trim() || undefined,
      unitFilter: wanted.unit.trim() || undefined,
      templateCode,
      templateName,
      templateContent,
      signName: draft.chosen.sign || undefined,
      constantParams: Object.fromEntries(values.filter(([, value]) => value)),
      skipRecent24hDedup: wanted.skipsDedup,
    }
  })

  /** The answer to one question: with another one it's gone */
  const found = shallowRef<{ question: string; result: SmsAudienceResult }>()
  // Compares by text, as `request` is a new object after each change. Going back to the earlier
  // choices brings their answer back.
  const result = computed(() =>
    found.value?.question === JSON.stringify(request.value) ? found.value.result : undefined,
  )

  const resolve = useAction(
    async () => {
      // Taken before the wait: if the choices change meanwhile, the answer belongs to the old
      // question and stays hidden.
      const question = JSON.stringify(request.value)
      const { data } = await resolveSmsAudience(request.value, desk.appid)
      const answer = normalizeSmsAudienceResult(data)
      // The earlier answer goes only once a reply is there. A request that fails outright leaves
      // it in place; a reply that isn't `ok` clears it.
      found.value = undefined
      if (!answer.ok) throw new Error(answer.error || '精准圈人失败')
      found.value = { question, result: answer }
    },
    { failed: '精准圈人失败' },
  )

  function open() {
    if (!draft.template) return toastWarning('请先选择一条已审核短信模板')
    found.value = undefined
    opened.value = true
    void channels.load.reload({ quiet: true })
  }
  const close = () => void (opened.value = false)

  function apply(mode: 'replace' | 'append') {
    const { constantParams } = request.value
    // What was typed for all isn't their own: it may still be corrected
    const ownOf = (params: SmsValues) =>
      Object.fromEntries(
        Object.entries(params).filter(([name, text]) => text.trim() !== constantParams[name]),
      )
    // If "A厅" was typed for everybody, a person whose place is "A厅" loses that value and follows
    // the common one, while "B厅" stays as that person's own.
    const rows = result.value!.rows.map(({ mobile, params }) => ({ mobile, params: ownOf(params) }))
    draft.takeAudience({ ...result.value!, rows, templateCode: draft.template!.templateCode }, mode)
    close()
  }

  return reactive({ opened, channels, wanted, choosesChannel, result, resolve, open, close, apply })
}
