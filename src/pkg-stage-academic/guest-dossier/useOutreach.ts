/*
 * Gathers the ways to reach one expert from the dossier page: showing a personal link, copying the
 * text of their tasks, and sending a reminder by text message. Links and reminders come in the
 * same two kinds, `profile` and `fee`, each looked up in a table of words. Copying and reminding
 * share the dossier's `busy` lock; showing a link doesn't use it.
 */
import { reactive, toRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { copyText } from '@/services/clipboard.ts'
import { guestSendInfoSms, guestSendServiceSms } from '@/services/api/expertNotices.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { lostReplies, UNSURE } from '@/services/lostReplies.ts'
import { askTaskNotice } from '../experts/taskNotice.ts'
import { useExpertLink } from '../experts/useExpertLink.ts'
import { useDossier } from './useDossier.ts'

const linkWords = {
  profile: (conference: string) => `请点击以下链接完善您在【${conference}】的专家个人资料与行程信息`,
  fee: (conference: string) => `请点击以下链接核对【${conference}】劳务报酬信息并完成签字确认`,
}

/**
 * `title` heads the question and `what` completes its sentence, while `send` is the call made once
 * it is confirmed. A new kind needs all three.
 */
const messages = {
  profile: {
    title: '发送专家资料填报提醒短信',
    what: '个人简历/照片补齐提醒短信',
    send: guestSendInfoSms,
  },
  fee: { title: '发送劳务签字提醒短信', what: '劳务费签字提醒短信', send: guestSendServiceSms },
}

/** What reaches the expert: personal links, the text of their tasks, text messages. */
export function useOutreach() {
  const dossier = useDossier()
  const { page, id } = dossier
  const lock = toRef(dossier, 'busy')
  const links = useExpertLink(page)

  // `name` comes after the spread on purpose: it replaces an empty name from the dossier with a
  // general word.
  const showLink = (kind: keyof typeof linkWords) =>
    links.show(
      kind,
      { id, ...dossier.record.value!, name: dossier.name || '专家' },
      {
        request: linkWords[kind],
        missing: '未生成有效链接',
        failed: '获取专属链接失败',
      },
    )

  const copyTasks = useAction(
    () => {
      // The promise itself goes to `copyText`, not its result, so copying is started before the
      // text has arrived.
      const notice = askTaskNotice(page, [id]).then(({ text }) => text)
      return copyText(notice, '学术任务通知文案已复制', '该专家暂无学术任务文案')
    },
    { failed: '获取任务文案失败', lock },
  )

  const remind = useAction(
    async (kind: keyof typeof messages) => {
      await messages[kind].send([id], page.at)
      toastSuccess('提醒短信已发送')
    },
    {
      // Uses the dossier as loaded, without asking the server again. A missing number throws here,
      // before the question and before anything is sent.
      ask(kind) {
        const { name, mobile } = dossier.record.value!
        if (!mobile) throw new Error('该专家未填写手机号')
        const { title, what } = messages[kind]
        return { title, content: `将向「${name || '专家'}」（${mobile}）发送${what}，确认发送？` }
      },
      failed: '短信发送失败',
      unsure: UNSURE,
      lost: lostReplies.experts,
      lock,
    },
  )

  return reactive({ links, showLink, copyTasks, remind })
}
