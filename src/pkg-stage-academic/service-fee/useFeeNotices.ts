/*
 * Sends the messages that ask experts to sign or to hand in payee data, shows an expert's personal
 * link, and copies a list of those still awaited. Both sends ask first, naming the experts, and
 * spread the same options, so they share the caller's lock and the ledger's reload. The copied
 * list is built from freshly read experts and the entry link, not from the rows on screen.
 */
import { reactive, type Ref } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { guestSendServiceInfoSms, guestSendServiceSms } from '@/services/api/expertNotices.ts'
import { guestList } from '@/services/api/experts.ts'
import { copyText } from '@/services/clipboard.ts'
import { toastSuccess, toastWarning, whileLoading } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { lostReplies, UNSURE } from '@/services/lostReplies.ts'
import { readAll } from '@/services/manyCalls.ts'
import { toExpert, type Expert } from '../experts/expert.ts'
import type { FeeEntry } from '../experts/useFeeEntry.ts'
import { useExpertLink } from '../experts/useExpertLink.ts'
import { buildPendingReminderText, nameOf } from './feeLedger.ts'
import type { FeeLedger } from './useFeeLedger.ts'

/** Reminds experts to sign, and to say where the money goes. */
export function useFeeNotices({ page, selection, reload }: FeeLedger, entry: FeeEntry, lock: Ref<boolean>) {
  const message = {
    lock,
    recheck: reload,
    refused: reload,
    unsure: UNSURE,
    lost: lostReplies.experts,
  }
  const idsOf = (experts: Expert[]) => experts.map(({ id }) => id)
  // One expert is simply named; with three, the count comes first, as in 选中的 3 位专家, followed by
  // what namesInQuestion makes of the names.
  const whom = (experts: Expert[]) => {
    const names = namesInQuestion(experts.map(nameOf), '位')
    return experts.length > 1 ? `选中的 ${experts.length} 位专家${names}` : names
  }

  const askToSign = useAction(
    async (experts: Expert[]) => {
      await guestSendServiceSms(idsOf(experts), page.at)
      toastSuccess(experts.length > 1 ? '批量催签短信已发送' : '催签短信已发送')
      // Reached only once the send has resolved, so after a failure the same experts are still
      // ticked for another try.
      selection.clear()
    },
    {
      ...message,
      ask: (experts) => ({
        title: experts.length > 1 ? '批量发送劳务签字短信' : '发送劳务签字提醒短信',
        content: `确认向${whom(experts)}发送${experts.length > 1 ? '劳务确认' : '劳务信息确认'}与签字提醒短信？`,
      }),
      failed: '短信发送失败',
    },
  )
  // The number is looked at before askToSign puts its question, so nobody confirms a message that
  // has nowhere to go.
  const remind = (expert: Expert) =>
    expert.mobile ? askToSign([expert]) : toastWarning('该专家未填写手机号')

  const askForPayeeData = useAction(
    async (experts: Expert[]) => {
      await guestSendServiceInfoSms(idsOf(experts), page.at)
      toastSuccess('采集短信已发送')
      selection.clear()
    },
    {
      ...message,
      ask: (experts) => ({
        title: '发送收款资料采集短信',
        content: `确认向${whom(experts)}发送${experts.length > 1 ? '收款资料采集' : '收款银行卡与证件资料填报'}短信？`,
      }),
      failed: '发送失败',
    },
  )

  // ---------- Links ----------

  const link = useExpertLink(page)
  const showLink = (expert: Expert) =>
    link.show('fee', expert, {
      request: (conference) => `请点击以下链接核对【${conference}】专家劳务信息并完成签字确认`,
      missing: '未获取到有效劳务链接',
      failed: '获取劳务链接失败',
    })

  /** For a group chat. Without the link it still says who is awaited. */
  async function writePendingList() {
    // The ledger's own rows won't do here: they depend on its filter and on how far it was
    // scrolled. The link is refreshed alongside, and its value is read only after both are done.
    const [experts] = await Promise.all([
      readAll(pagesOf(page, guestList, toExpert), ({ id }) => id, 200),
      entry.load.reload({ quiet: true }),
    ])
    return buildPendingReminderText(experts, page.name, entry.load.value?.link ?? '')
  }
  // Takes neither the lock nor a question, unlike the two sends, since no message goes out.
  const copyPendingList = useAction(
    async () => {
      // The loading call is passed on without being awaited here, which leaves the waiting for the
      // text to copyText.
      await copyText(whileLoading('生成催收名单...', writePendingList), '未填/未签微信群催收名单已复制')
    },
    { failed: '生成催收名单失败' },
  )

  return reactive({ askToSign, remind, askForPayeeData, link, showLink, copyPendingList })
}
