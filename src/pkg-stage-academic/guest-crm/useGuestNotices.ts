/*
 * Lets staff tell experts about tasks, missing data and trips, by a copied text, a profile link or
 * an SMS. `chooseReminder` offers the ways for one expert and passes the choice on; the batch
 * actions work on the ticked experts. Everything run as an action shares the caller's lock, and
 * the SMS actions also reload the list afterwards.
 */
import type { Ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { guestSendInfoSms, guestSendTaskNoticeSms, guestSendTripSms } from '@/services/api/expertNotices.ts'
import { copyText } from '@/services/clipboard.ts'
import { chooseAction, toastInfo, toastSuccess } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { lostReplies, UNSURE } from '@/services/lostReplies.ts'
import type { Expert } from '../experts/expert.ts'
import { maskMobile } from '../experts/masks.ts'
import { askTaskNotice } from '../experts/taskNotice.ts'
import { useExpertLink } from '../experts/useExpertLink.ts'
import type { GuestDesk } from './useGuestActions.ts'

/** What experts are told and asked for: by a text or a link that staff hand on, or by SMS. */
export function useGuestNotices({ page, selection, reload }: GuestDesk, lock: Ref<boolean>) {
  const link = useExpertLink(page)
  // Only the SMS actions take these options; copying changes nothing on the server and needs just
  // the lock.
  const message = { lock, reload, unsure: UNSURE, lost: lostReplies.experts }

  const showProfileLink = (expert: Expert) =>
    link.show('profile', expert, {
      request: (conference) => `请点击以下链接完善您在【${conference}】的专家简历、照片与行程信息`,
      missing: '未获取到有效资料链接',
      failed: '获取资料链接失败',
    })

  const copyGuestTaskNotice = useAction(
    (expert: Expert) => {
      // The promise goes to `copyText` unawaited, so copying is under way before the text has
      // arrived. The last argument is the way out when there is nothing to copy: the profile link
      // is shown instead.
      const notice = askTaskNotice(page, [expert.id]).then(({ text }) => text)
      return copyText(notice, '学术任务书微信文案已复制', () => {
        toastInfo('该专家暂无学术排期，已为您打开资料码')
        void showProfileLink(expert)
      })
    },
    { lock, failed: '生成任务书失败' },
  )

  // ---------- One is reminded ----------

  const sendTaskNotice = (guestIds: string[]) =>
    guestSendTaskNoticeSms({ activityId: page.activityId, guestIds }, page.at)
  // The order counts: `chooseReminder` lists these first and finds the chosen one again by its
  // position.
  const reminders = [
    {
      what: '《专属学术任务书》',
      label: '发送《专属学术任务书》短信',
      desc: '含专属短链，专家点击即可确认讲题时间与会场',
      send: sendTaskNotice,
    },
    {
      what: '资料收集催填',
      label: '发送资料收集催填短信',
      desc: '提醒专家补充照片、个人简介与单位职称',
      send: (ids: string[]) => guestSendInfoSms(ids, page.at),
    },
    {
      what: '往返行程催填',
      label: '发送往返行程催填短信',
      desc: '提醒专家提交航班/高铁截图以安排接送机',
      send: (ids: string[]) => guestSendTripSms(ids, page.at),
    },
  ] as const

  const sendGuestReminderSms = useAction(
    async ({ id }: Expert, { send }: (typeof reminders)[number]) => {
      await send([id])
      toastSuccess('短信通知已发送')
    },
    {
      ...message,
      ask({ name, mobile }, { what }) {
        // Without a number no question is built, and the error explains why.
        if (!mobile) throw new Error('该专家未填写手机号')
        const content = `将向「${name || '专家'}」(${maskMobile(mobile)}) 发送${what}短信，确认发送？`
        return { title: '确认发送短信通知', content }
      },
      failed: '发送短信失败',
    },
  )

  async function chooseReminder(expert: Expert) {
    const { name, mobile } = expert
    const chosen = await chooseAction({
      title: `催办与通知「${name || '专家'}」`,
      subtitle: `接收手机：${mobile ? maskMobile(mobile) : '未填写手机号（仅支持复制微信文案/链接）'}`,
      actions: [
        ...reminders.map(({ label, desc }) => ({ label, desc, icon: 'mail' as const })),
        {
          label: '复制微信《学术任务书》个性文案',
          desc: '免短信费，直接粘贴微信发给专家本人或秘书',
          icon: 'copy',
        },
      ],
    })
    // Only null means cancelled; 0 is the first reminder.
    if (chosen === null) return
    // The menu has one entry more than `reminders`: positions 0 to 2 find a reminder, while 3
    // finds undefined and so leads to copying the text.
    const reminder = reminders[chosen]
    await (reminder ? sendGuestReminderSms(expert, reminder) : copyGuestTaskNotice(expert))
  }

  // ---------- All that are ticked ----------

  const batchCopyTaskNotice = useAction(
    () => {
      // Filled in when the notice arrives. The success message is therefore a function: a finished
      // string would be built too early and report 0.
      let covered = 0
      const notice = askTaskNotice(page, selection.ids).then(({ text, count }) => {
        covered = count
        return text
      })
      return copyText(notice, () => `已复制 ${covered} 位任务书文案`, '勾选专家暂无已排期的学术任务')
    },
    { lock, failed: '复制任务书失败' },
  )

  const batchSendTaskNoticeSms = useAction(
    async () => {
      // Sending comes before ending the selection, so a failed request leaves the experts ticked.
      await sendTaskNotice(selection.ids)
      selection.pick(false)
      toastSuccess('批量任务书短信已发送')
    },
    {
      ...message,
      ask() {
        const whom = `${selection.ids.length} 位专家${namesInQuestion(selection.names, '位')}`
        const content = `即将向已勾选的 ${whom}发送《专属学术任务书》短链短信，确认执行？`
        return { title: '批量发送学术任务书短信', content }
      },
      failed: '批量发送失败',
    },
  )

  return {
    link,
    showProfileLink,
    copyGuestTaskNotice,
    chooseReminder,
    batchCopyTaskNotice,
    batchSendTaskNoticeSms,
  }
}
