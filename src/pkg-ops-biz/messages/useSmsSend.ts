/*
 * Turns the draft into one paid send. submit gets an order from prepare, or a text that it shows
 * as a warning. The order goes to send, which words the confirmation and builds the request from
 * that same object, so both speak of the same people, values and cost. Once the server has
 * answered, the sent numbers leave the draft and a toast tells how many were accepted.
 */
import { computed, reactive } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { manualSendSms } from '@/services/api/messages.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { lostReplies, UNSURE } from '@/services/lostReplies.ts'
import type { MessageDesk } from './messageDesk.ts'
import type { ManualSendPlan } from './smsPlan.ts'
import type { SmsDraft, SmsTemplate } from './useSmsDraft.ts'

/** As it was when it was asked about: nothing else is sent */
interface Order {
  appid: string
  sign: string
  template: SmsTemplate
  mobiles: readonly string[]
  /**
   * Only a plan that can be sent fits here, which is why prepare has to check plan.ok before it
   * builds the order.
   */
  plan: ManualSendPlan & { ok: true }
  cost: SmsDraft['cost']
}

const LONGEST_PREVIEW = 90
/**
 * A text of 90 characters stays whole; one of 91 becomes its first 90 and three dots.
 */
export const shortened = (text: string) =>
  text.length > LONGEST_PREVIEW ? `${text.slice(0, LONGEST_PREVIEW)}...` : text

/**
 * Adds nothing when all get the same values. With 8 personalized and 2 fallback people both counts
 * are named; without fallbacks the short note is enough.
 */
const whose = (plan: Order['plan']) => {
  if (plan.mode === 'mobiles') return ''
  const { personalizedCount, fallbackCount } = plan
  return fallbackCount
    ? `（含 ${personalizedCount} 人千人千面 + ${fallbackCount} 人兜底变量）`
    : '（千人千面变量）'
}

export function useSmsSend(desk: MessageDesk, draft: SmsDraft, reload: () => unknown) {
  const send = useAction(
    async ({ appid, sign, template, mobiles, plan }: Order) => {
      const { templateCode, templateName, templateContent } = template
      // Rows carry the values person by person, so they take the place of both templateParam and
      // mobiles; a request holds one shape or the other.
      const { result } = await manualSendSms(
        {
          appid,
          activityId: desk.page.activityId || undefined,
          signName: sign,
          templateCode,
          templateName: templateName || templateCode,
          templateContent,
          ...(plan.mode === 'rows' ? { rows: plan.rows } : { templateParam: plan.templateParam, mobiles }),
        },
        appid,
      )
      draft.markSent(mobiles)
      // Without a total from the server all mobiles count as submitted. 10 mobiles and a total of
      // 8 add a note about 2 people.
      const total = result?.total ?? mobiles.length
      // The backend leaves out who has unsubscribed
      const left = mobiles.length > total ? `，另 ${mobiles.length - total} 人未发送` : ''
      toastSuccess(`已提交 ${total} 人短信任务${left}`, 2400)
    },
    {
      // A '~' in parts marks a range, so no single product gives the total and only the total is
      // named. Otherwise 2 per person for 10 people reads as 2 × 10 = 20.
      ask: ({ sign, mobiles, plan, cost }) => ({
        title: '确认提交付费短信群发',
        content: [
          `签名：【${sign}】`,
          `接收人数：${mobiles.length} 人${whose(plan)}`,
          cost.parts.includes('~')
            ? `预计消耗：${cost.parts} 条/人，共 ${cost.total} 条`
            : `预计消耗：${cost.parts} 条/人 × ${mobiles.length} = ${cost.total} 条`,
          `内容预览：${shortened(cost.text)}`,
        ].join('\n'),
        confirmText: '确认发送',
      }),
      failed: '短信提交失败',
      unsure: `${UNSURE}\n`,
      lost: lostReplies.send,
      reload,
    },
  )

  /** The order, or the first thing that is missing. */
  function prepare(): Order | string {
    // Only the first gap is reported, so the order of the checks decides which warning is seen.
    // They also narrow the types: at the return template is defined and plan is one that is ok.
    const { chosen, template, recipients, plan, cost, short } = draft
    if (!desk.canSend) return '暂无付费短信群发权限'
    if (!desk.appid) return '请先选择发信目标公众号'
    if (!chosen.sign) return '请选择已审核的短信签名'
    if (!template) return '请选择已审核的短信模板'
    if (!recipients.valid.length) return '请至少填写 1 个有效 11 位手机号'
    if (!plan.ok) return plan.message
    if (short) return '短信余量不足，无法发送'
    return { appid: desk.appid, sign: chosen.sign, template, mobiles: recipients.valid, plan, cost }
  }

  function submit() {
    const order = prepare()
    return typeof order === 'string' ? toastWarning(order, 2400) : send(order)
  }

  return reactive({ submit, busy: computed(() => send.busy) })
}
