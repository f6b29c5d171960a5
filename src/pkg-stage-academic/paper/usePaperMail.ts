/*
 * Brings channel, recipients and text together into one mail, checks it, asks for a yes, sends it
 * and follows the backend's progress. `sendPaperMail` is the way in: it stops at a fault and
 * otherwise runs `send`, which puts its question before the request. Addresses whose mail has an
 * unclear fate are kept in `center.mailsInDoubt`, outside this mail, so that a later one can warn
 * about them.
 */
import { computed, reactive, ref } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getEffectiveMailConfig, sendManualMail } from '@/services/api/mail.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { countOf, textOf } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'
import { UNSURE } from '@/services/lostReplies.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { isValidEmail, paperMailTemplate, sceneStates, type MailRecipient } from './paperMail.ts'
import { normalizePaperStatus, somePapers } from './papers.ts'
import { useMailRecipients } from './useMailRecipients.ts'
import { useMailTask } from './useMailTask.ts'
import { useMailText } from './useMailText.ts'
import { usePaperPage } from './usePaperPage.ts'
import { readPapersIn } from './usePapers.ts'

/** A mail to the authors or reviewers that the page hands over: sees that it can go out, and sends it once. */
function createPaperMail() {
  const center = usePaperPage()
  const { page } = center
  // `center.mailing` has to be set before this runs. It is read once, so this mail keeps its
  // records and audience until it is closed.
  const mailing = center.mailing!
  const { audience } = mailing

  const channel = useLoad(async () => {
    const query = { activityId: page.activityId, appid: page.at }
    const reply = await getEffectiveMailConfig(query, page.at)
    return {
      ready: !!reply.hasEffectiveConfig,
      balance: countOf(reply.balance),
      unitPrice: textOf(reply.unitPrice) || '0.01',
      appid: textOf(reply.appid) || page.at,
      replyTo: textOf(reply.config?.replyToEmail),
    }
  })
  // The channel may name another appid than the page's own, which serves until the channel has
  // loaded.
  const appid = () => channel.value?.appid ?? page.at

  const recipients = useMailRecipients(center, mailing)
  const text = useMailText(page, mailing, recipients, appid)
  const { task, follow } = useMailTask(page)

  async function load() {
    // These two don't depend on each other, but the templates below are asked for with the
    // channel's appid and so have to wait.
    await Promise.all([channel.reload({ quiet: true }), text.scenes.reload({ quiet: true })])
    // Fills in the channel's address only where there is none, so that a reload keeps a typed one.
    text.sender.replyTo ||= channel.value?.replyTo ?? ''
    await text.templates.reload({ quiet: true })
  }
  void load()

  // ---------- Whether it can go out ----------

  const missingLink = computed(() => audience === 'reviewer' && !center.reviewUrl)
  const balance = computed(() => channel.value?.balance ?? 0)

  function faultOf(): string {
    // The problems run from the channel to the text and the balance, so that a channel still
    // loading is named as such and not as one that isn't ready. The balance may be used up
    // exactly: 5 left will do for 5 recipients, but not for 6.
    const count = recipients.rows.length
    const problems: [unknown, string][] = [
      [channel.state === 'loading' || channel.reloading, '正在检测邮件通道，请稍候'],
      [channel.state === 'failed' || channel.stale, '邮件通道拉取失败，请先点击重试'],
      [!channel.value?.ready, '发件通道尚未就绪，请联系系统管理员'],
      [missingLink.value, '审稿入口链接尚未就绪，请稍后重试'],
      [!page.name, '会议名称尚未就绪，请返回后重新进入本页'],
      [text.sender.replyTo.trim() && !isValidEmail(text.sender.replyTo), '回信邮箱格式不正确，请修正或留空'],
      [!count, '请先确认至少 1 个有效收件人邮箱'],
      [!text.content.subject.trim() || !text.content.html.trim(), '邮件主题与正文不能为空'],
      [balance.value < count, `邮件额度不足（可用 ${balance.value} 封，本次需 ${count} 封）`],
    ]
    return firstProblem(problems)
  }

  /** Papers in another state than the mail tells of; nobody is told that a draft was received. */
  async function misfits() {
    if (mailing.audience === 'reviewer') return []
    // A scene bound to certain states is checked against papers read now, since the handed-over
    // records may be old. For other scenes the records themselves do, and just drafts don't fit.
    const states = sceneStates[text.scene]
    const fitting = states
      ? await readPapersIn(page, states)
      : mailing.records.filter(({ status }) => normalizePaperStatus(status) !== 'draft')
    // For authors the `uid` is compared with the paper's id. Papers without a valid recipient get
    // no mail and so aren't named in the warning.
    const mailed = recipients.rows.map(({ uid }) => uid)
    return mailing.records.filter(({ id }) => mailed.includes(id) && !fitting.some((one) => one.id === id))
  }

  const isInDoubt = ({ email }: MailRecipient) => center.mailsInDoubt.has(email.toLowerCase())

  async function question() {
    // Papers in the wrong state only add a warning to the question; staff can still send.
    const warning = somePapers(await misfits(), '状态不符')
    const [first] = recipients.rows
    const count = recipients.rows.length
    const what = `「${paperMailTemplate(text.scene).name}」`
    return {
      title: '二次确认：发送邮件',
      content:
        (recipients.rows.some(isInDoubt) ? UNSURE : '') +
        (count === 1
          ? `确定向 ${first!.name}（${first!.email}）发送${what}？${warning}预计扣减 1 封邮件额度。`
          : `确定向 ${count} 位收件人（含 ${first!.email} 等）批量群发${what}？${warning}预计扣减 ${count} 封邮件额度，发出后不可撤回。`),
      confirmText: `确认发送(${count}封)`,
    }
  }

  // ---------- Sending ----------

  const asItStands = () =>
    JSON.stringify([text.scene, text.content, recipients.rows.map(({ email }) => email)])
  // What went out last, as `asItStands` wrote it down. Changing the scene, the content or the
  // addresses makes the two differ, and the mail can be sent again.
  const lastSent = ref('')
  /** Nothing was changed since it went out: it doesn't go out again, unless some of it failed. */
  const isSent = computed(() => lastSent.value === asItStands() && !task.value?.failed)
  const send = useAction(
    async () => {
      // Taken before the request, so that the addresses put in doubt or cleared afterwards are
      // those it went to, even if the rows change meanwhile. In lower case, because `isInDoubt`
      // looks them up that way.
      const addresses = recipients.rows.map(({ email }) => email.toLowerCase())
      const doubt = () => addresses.forEach((address) => center.mailsInDoubt.add(address))
      const reply = await sendManualMail(
        {
          appid: appid() || undefined,
          activityId: page.activityId || undefined,
          sceneCode: text.scene,
          templateName: paperMailTemplate(text.scene).name,
          subject: text.content.subject.trim(),
          themeStyle: text.content.theme,
          fromName: text.sender.fromName.trim() || undefined,
          replyToEmail: text.sender.replyTo.trim() || undefined,
          htmlContent: text.content.html,
          attachments: text.attachments,
          rows: recipients.rows.map(({ email, name, params }) => ({ email, name, params })),
        },
        page.at,
      ).catch((error: unknown) => {
        // Without a clear outcome the mail may be on its way, so its addresses are marked. A plain
        // refusal marks nobody. The error is thrown on, or the lines below would treat it as a
        // success.
        if (isUnconfirmed(error)) doubt()
        throw error
      })
      // A clear reply settles earlier doubts. This has to stand before `follow`, which may mark
      // the same addresses again when the task ends with some mails sent and some failed.
      addresses.forEach((address) => center.mailsInDoubt.delete(address))
      toastSuccess(`邮件任务已启动（共 ${reply.totalCount ?? recipients.rows.length} 封）`)
      lastSent.value = asItStands()
      follow(reply, doubt)
    },
    {
      ask: question,
      failed: '邮件发送失败',
      reload: channel.reload,
    },
  )
  function sendPaperMail() {
    const fault = faultOf()
    if (!fault) return send()
    toastWarning(fault, 2600)
  }

  // The reply address is compared with the channel's and not with an empty one, because `load`
  // fills it in without anybody typing.
  const isTyped = () =>
    text.isEdited() ||
    Object.values(recipients.typed).some(Boolean) ||
    text.sender.fromName.trim() !== '' ||
    text.sender.replyTo !== (channel.value?.replyTo ?? '')
  // Text that is the same as what last went out can be dropped without a question.
  const mayDrop = useDraft(() => isTyped() && lastSent.value !== asItStands(), {
    title: '放弃未发送的邮件',
    content: '已修改的内容还没有发送。',
    cancelText: '继续编辑',
  })
  async function close() {
    // Emptying `center.mailing` is what ends the mail, and it happens only if nothing unsent is
    // lost or staff agree.
    if (await mayDrop()) center.mailing = undefined
  }

  return reactive({
    audience,
    channel,
    balance,
    missingLink,
    load,
    recipients,
    text,
    task,
    isSent,
    busy: computed(() => send.busy),
    sendPaperMail,
    close,
  })
}

export const { start: startPaperMail, use: usePaperMail } = sharedByPage(createPaperMail)
