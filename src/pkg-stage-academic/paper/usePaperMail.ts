import { computed, reactive, ref, watch } from 'vue'
import { usePageTimer } from '@/components/page/pageContext.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  getEffectiveMailConfig,
  getMailTask,
  listAvailableMailTemplates,
  listMailScenes,
  previewMailTemplate,
  sendManualMail,
} from '@/services/api/mail.ts'
import { quietly } from '@/services/api/options.ts'
import { hostDialog, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { countOf, rowsOf, textOf, textsOf } from '@/services/format/record.ts'
import { isOutage, isUnconfirmed } from '@/services/request.ts'
import {
  authorMailVariables,
  buildAuthorMailRecipients,
  buildReviewerMailRecipients,
  defaultMailSceneFor,
  isValidEmail,
  paperMailTemplate,
  paperMailTemplates,
  reviewerMailVariables,
  sceneStates,
  toMailTask,
  type MailRecipient,
  type MailTask,
} from './paperMail.ts'
import { normalizePaperStatus } from './papers.ts'
import { usePaperPage } from './usePaperPage.ts'
import { readPapersIn } from './usePapers.ts'

/** A mail to the authors or reviewers that the page hands over: its text, who gets it, and how far it is. */
function createPaperMail() {
  const center = usePaperPage()
  const { page } = center
  const mailing = center.mailing!
  const { audience, records, total = 0 } = mailing
  const isSingle = records.length === 1

  // ---------- Channel and quota ----------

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
  const appid = () => channel.value?.appid ?? page.at

  // ---------- Text ----------

  const scene = ref(
    mailing.scene ??
      (audience === 'reviewer' ? 'PAPER_REVIEWER_ASSIGN' : defaultMailSceneFor(mailing.records)),
  )
  const scenes = useLoad(async () => {
    const { list, data } = await listMailScenes(page.at)
    return rowsOf(list ?? data).map((row) => textsOf(row, 'sceneCode', 'defaultSubject', 'defaultHtml'))
  })
  const templates = useLoad(
    async (sceneCode) => {
      const query = { sceneCode, activityId: page.activityId, appid: appid() }
      const { list, data } = await listAvailableMailTemplates(query, page.at)
      return rowsOf(list ?? data).map((row) => ({
        ...textsOf(row, 'templateName', 'subjectTemplate', 'htmlContent', 'themeStyle'),
        id: normalizeId(row.id),
      }))
    },
    () => scene.value,
  )

  /** The scene's own text, or a saved template over it */
  function textOfTemplate(templateId = '') {
    const { fallbackSubject, fallbackHtml, theme } = paperMailTemplate(scene.value)
    const own = scenes.value?.find(({ sceneCode }) => sceneCode === scene.value)
    const saved = templates.value?.find(({ id }) => id === templateId)
    return {
      templateId,
      subject: saved?.subjectTemplate || own?.defaultSubject || fallbackSubject,
      html: saved?.htmlContent || own?.defaultHtml || fallbackHtml,
      theme: saved?.themeStyle || theme,
    }
  }
  const text = reactive(textOfTemplate())
  let begun = { ...text }
  const put = (templateId?: string) => {
    begun = textOfTemplate(templateId)
    Object.assign(text, begun)
  }
  const isEdited = () => JSON.stringify(text) !== JSON.stringify(begun)

  /** Somebody has chosen a template, or none */
  let chosen = false
  watch([() => scenes.value, () => templates.value], () => {
    if (!chosen && !isEdited()) put(templates.value?.[0]?.id)
  })

  function chooseScene(code: string) {
    scene.value = code
    chosen = false
    templates.clear()
    preview.clear()
    put()
    void templates.reload({ quiet: true })
  }
  function applyTemplate(templateId: string) {
    chosen = true
    put(templateId)
    if (!templateId) toastSuccess('已恢复官方默认模板')
  }

  const sender = reactive({ fromName: '', replyTo: '' })

  async function load() {
    await Promise.all([channel.reload({ quiet: true }), scenes.reload({ quiet: true })])
    sender.replyTo ||= channel.value?.replyTo ?? ''
    await templates.reload({ quiet: true })
  }
  void load()

  // ---------- Recipients ----------

  /** Typed for records without an address; for a single record, in place of its own */
  const typed = reactive<Record<string, string>>({})
  const found = computed(() =>
    mailing.audience === 'paper'
      ? buildAuthorMailRecipients(mailing.records, page.name, typed)
      : buildReviewerMailRecipients(mailing.records, page.name, center.reviewUrl, typed),
  )
  const rows = computed(() => found.value.validRows)

  /** A mail to one shows and changes their address itself. */
  const single = computed(() => (isSingle ? found.value.addressees[0] : undefined))
  const address = computed({
    get: () => typed[single.value!.uid] ?? single.value!.email,
    set: (email) => (typed[single.value!.uid] = email),
  })

  const letterRemoved = ref(false)
  /** The letter belongs to the notice of acceptance alone: a paper rejected later still has one. */
  const attachments = computed(() => {
    const [only] = mailing.audience === 'paper' && isSingle ? mailing.records : []
    if (!only?.acceptanceLetterUrl || scene.value !== 'PAPER_ACCEPT' || letterRemoved.value) return []
    return [{ name: `《${only.title || '论文'}》录用通知函.pdf`, url: only.acceptanceLetterUrl }]
  })

  // ---------- Preview ----------

  const preview = useLoad(async () => {
    const { subject, html: htmlContent, theme: themeStyle } = text
    const sent = {
      subject,
      htmlContent,
      themeStyle,
      params: rows.value[0]?.params,
      attachments: attachments.value,
    }
    const shown = await previewMailTemplate(sent, quietly(page.at)).catch(() => undefined)
    return { subject: shown?.subject || subject || '（空）', html: shown?.html || htmlContent }
  })
  const togglePreview = () => (preview.value ? preview.clear() : void preview.reload())

  // ---------- Sending ----------

  const missingLink = computed(() => audience === 'reviewer' && !center.reviewUrl)
  const balance = computed(() => channel.value?.balance ?? 0)

  function faultOf(): string {
    const count = rows.value.length
    const problems: [unknown, string][] = [
      [channel.state === 'loading' || channel.reloading, '正在检测邮件通道，请稍候'],
      [channel.state === 'failed' || channel.stale, '邮件通道拉取失败，请先点击重试'],
      [!channel.value?.ready, '发件通道尚未就绪，请联系系统管理员'],
      [missingLink.value, '审稿入口链接尚未就绪，请稍后重试'],
      [!page.name, '会议名称尚未就绪，请返回后重新进入本页'],
      [sender.replyTo.trim() && !isValidEmail(sender.replyTo), '回信邮箱格式不正确，请修正或留空'],
      [!count, '请先确认至少 1 个有效收件人邮箱'],
      [!text.subject.trim() || !text.html.trim(), '邮件主题与正文不能为空'],
      [balance.value < count, `邮件额度不足（可用 ${balance.value} 封，本次需 ${count} 封）`],
    ]
    return problems.find(([is]) => is)?.[1] ?? ''
  }

  /** Papers in another state than the mail tells of; nobody is told that a draft was received. */
  async function misfits() {
    if (mailing.audience === 'reviewer') return []
    const states = sceneStates[scene.value]
    const fitting = states
      ? await readPapersIn(page, states)
      : mailing.records.filter(({ status }) => normalizePaperStatus(status) !== 'draft')
    const mailed = rows.value.map(({ uid }) => uid)
    return mailing.records.filter(({ id }) => mailed.includes(id) && !fitting.some((one) => one.id === id))
  }

  const isInDoubt = ({ email }: MailRecipient) => center.mailsInDoubt.has(email.toLowerCase())

  async function question() {
    const others = (await misfits()).map(({ title }) => title || '未命名学术投稿')
    const [first] = rows.value
    const count = rows.value.length
    const what = `「${paperMailTemplate(scene.value).name}」`
    const warning = others.length
      ? `其中 ${others.length} 篇状态不符：${namesInQuestion(others, '篇')}。`
      : ''
    return {
      title: '二次确认：发送邮件',
      content:
        (rows.value.some(isInDoubt) ? '上次提交结果未确认，可能已经发出。' : '') +
        (count === 1
          ? `确定向 ${first!.name}（${first!.email}）发送${what}？${warning}预计扣减 1 封邮件额度。`
          : `确定向 ${count} 位收件人（含 ${first!.email} 等）批量群发${what}？${warning}预计扣减 ${count} 封邮件额度，发出后不可撤回。`),
      confirmText: `确认发送(${count}封)`,
    }
  }

  const taskId = ref('')
  const task = ref<MailTask>()
  let asking = false

  async function follow() {
    const asked = taskId.value
    if (asking || !asked || task.value?.ended) return
    asking = true
    try {
      const reply = await getMailTask(asked, page.at)
      const row = reply.task ?? reply.data
      if (row && asked === taskId.value) task.value = toMailTask(row)
    } catch (error) {
      if (!isOutage(error)) taskId.value = '' // the next look may get through, but a refusal stays one
    } finally {
      asking = false
    }
  }
  usePageTimer(1800, follow)

  const asItIs = () => JSON.stringify([scene.value, text, rows.value.map(({ email }) => email)])
  const sentAs = ref('')
  /** Nothing was changed since it went out: it doesn't go out again, unless some of it failed. */
  const isSent = computed(() => sentAs.value === asItIs() && !task.value?.failed)
  const send = useAction(
    async () => {
      const addresses = rows.value.map(({ email }) => email.toLowerCase())
      const reply = await sendManualMail(
        {
          appid: appid() || undefined,
          activityId: page.activityId || undefined,
          sceneCode: scene.value,
          templateName: paperMailTemplate(scene.value).name,
          subject: text.subject.trim(),
          themeStyle: text.theme,
          fromName: sender.fromName.trim() || undefined,
          replyToEmail: sender.replyTo.trim() || undefined,
          htmlContent: text.html,
          attachments: attachments.value,
          rows: rows.value.map(({ email, name, params }) => ({ email, name, params })),
        },
        page.at,
      ).catch((error: unknown) => {
        if (isUnconfirmed(error)) addresses.forEach((address) => center.mailsInDoubt.add(address))
        throw error
      })
      addresses.forEach((address) => center.mailsInDoubt.delete(address))
      toastSuccess(`邮件任务已启动（共 ${reply.totalCount ?? rows.value.length} 封）`)
      sentAs.value = asItIs()
      taskId.value = normalizeId(reply.taskId)
      task.value = taskId.value ? toMailTask({ status: 0, totalCount: reply.totalCount }) : undefined
      void follow()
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

  async function close() {
    const asked = {
      title: '放弃未发送的邮件',
      content: '已修改的内容还没有发送。',
      confirmText: '放弃',
      cancelText: '继续编辑',
    }
    if (!isEdited() || sentAs.value === asItIs() || (await hostDialog.confirm(asked)))
      center.mailing = undefined
  }

  return reactive({
    audience,
    isSingle,
    channel,
    balance,
    missingLink,
    load,
    scene,
    chooseScene,
    templates,
    text,
    applyTemplate,
    sender,
    typed,
    found,
    rows,
    single,
    address,
    attachments,
    letterRemoved,
    preview,
    togglePreview,
    task,
    isSent,
    busy: computed(() => send.busy),
    sendPaperMail,
    close,
    count: records.length,
    /** The list was longer than what was handed over */
    listTotal: total > records.length ? total : 0,
    scenes: paperMailTemplates
      .filter((template) => template.audience === audience)
      .map(({ code, name, desc }) => ({ value: code as string, label: name, desc })),
    variables: audience === 'paper' ? authorMailVariables : reviewerMailVariables,
  })
}

export const { start: startPaperMail, use: usePaperMail } = sharedByPage(createPaperMail)
