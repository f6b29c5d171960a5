/*
 * Applies for new message templates and follows their approval. A form collects the text, an AI
 * check may correct it and gives a verdict, and saving sends it off with the chosen scene.
 * Refreshing has the server renew the state of one application or of several pending ones, after
 * which this list and the draft's templates are both loaded again. The tab depends on the form:
 * while that is closed, the applications show.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { sayFailure, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  applySmsTemplate,
  assistSmsTemplate,
  listMySmsTemplates,
  listSmsTemplateScenes,
  refreshSmsTemplate,
} from '@/services/api/messages.ts'
import { quietly } from '@/services/api/options.ts'
import { showHostToast, toastSuccess } from '@/services/feedback.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { sixAtATime } from '@/services/manyCalls.ts'
import type { MessageDesk } from './messageDesk.ts'
import {
  PENDING,
  templateBody,
  toApplication,
  wrongInTemplate,
  type SmsTemplateApplication,
  type TemplateDraft,
} from './smsTemplates.ts'
import { textsIn } from './taskDiagnosis.ts'
import type { SmsDraft } from './useSmsDraft.ts'

/**
 * Upper limit for one run of refreshAll: with 9 templates pending the first 6 are renewed and 3
 * are left as they are.
 */
const AT_ONCE = 6

/** What the AI says of a text */
function verdictOf({ auditPassed, score, auditIssues, auditWarnings }: Row): string {
  // Without warnings this is '', which is falsy, so the suggestion part below vanishes instead of
  // leaving a bare label.
  const warnings = textsIn(auditWarnings).join('；')
  // Only a literal true passes; a missing or different value is worded as blocking.
  if (auditPassed === true)
    return `合规预检通过（得分 ${Number(score) || 100}）${warnings && `；建议：${warnings}`}`
  return `发现阻断项：${textsIn(auditIssues).join('；') || '请调整正文措辞与符号'}`
}

/** New templates are applied for, and followed until the provider has approved them. */
export function useTemplates(desk: MessageDesk, draft: SmsDraft) {
  const opened = ref(false)

  // Shared by the list and by the form's search for equal applications, which has to see the
  // server's present state and not the list loaded earlier.
  async function read() {
    const { list, data } = await listMySmsTemplates(desk.appid)
    return (list ?? data ?? []).map(toApplication)
  }
  const applications = useLoad(read)
  const scenes = useLoad(async () => {
    const { list, data } = await listSmsTemplateScenes(desk.appid)
    return (list ?? data ?? [])
      .map((row) => ({ value: textOf(row.sceneCode), label: textOf(row.sceneName) || textOf(row.sceneCode) }))
      .filter(({ value }) => value)
  })

  // ---------- Applying ----------

  const chosenScene = ref('')
  const usualScene = computed(() => {
    const known = scenes.value ?? []
    // Prefers a scene whose label or code contains 无参数, then the first one; '' as long as there
    // are none.
    return (known.find(({ value, label }) => `${label}${value}`.includes('无参数')) ?? known[0])?.value ?? ''
  })
  /** It stays from one application to the next. */
  const scene = computed({
    // The fallback is applied when read, so scenes that arrive late still supply a default while
    // nothing has been chosen.
    get: () => chosenScene.value || usualScene.value,
    set: (code) => (chosenScene.value = code),
  })

  const form = useRecordForm<never, TemplateDraft>({
    name: '模板申请',
    toForm: () => ({
      templateType: 1,
      relatedSignName: draft.signChoices[0] ?? '',
      templateName: '',
      templateContent: '',
      rules: {},
      applySceneContent: '',
    }),
    wrong: wrongInTemplate,
    async save(value) {
      const sceneCode = scene.value || undefined
      await applySmsTemplate({ ...templateBody(value), sceneCode, appid: desk.appid }, desk.appid)
      toastSuccess('模板申请已提交阿里云审核', 2200)
    },
    // Finds applications on the server with the same name and text. Both pass through
    // templateBody, so they are compared in the form in which save sends them; the template code
    // stands in where there is no id.
    async alike(value) {
      const { templateName, templateContent } = templateBody(value)
      return (await read())
        .filter((one) => one.templateName === templateName && one.templateContent === templateContent)
        .map(({ id, templateCode }) => id || templateCode)
    },
    failed: '模板申请提交失败',
    reload: applications.reload,
  })

  /** What was sent is looked at next. */
  const chosenTab = ref<'apply' | 'my'>('apply')
  const tab = computed({
    get: () => (form.opened ? chosenTab.value : 'my'),
    // Choosing 'apply' opens the form only if it isn't open yet, so an application already begun
    // is not started over. Either choice renews the list.
    set(wanted) {
      chosenTab.value = wanted
      if (wanted === 'apply' && !form.opened) form.open()
      void applications.reload({ quiet: true })
    },
  })

  function open(wanted: typeof tab.value) {
    opened.value = true
    tab.value = wanted
    void scenes.reload({ quiet: true })
  }
  async function close() {
    // A form that is open has to agree to be left; if it doesn't, the whole view stays open.
    if (!form.opened || (await form.leave())) opened.value = false
  }

  // ---------- The AI looks at the text first ----------

  const verdict = shallowRef<{ content: string; words: string }>()
  const check = useAction(
    async () => {
      const { relatedSignName: signName, templateName, templateContent, applySceneContent } = form.value!
      const text = { signName, templateName, templateContent, applySceneContent }
      const body = { ...text, action: 'audit_check', appid: desk.appid }
      // Cleared before the call so that the former words aren't taken for the new result.
      verdict.value = undefined
      // A failed call becomes undefined and ends in a notice instead of an error, since save
      // doesn't depend on this check.
      const reply = await assistSmsTemplate(body, desk.appid).catch(() => undefined)
      // The text was edited or the form closed during the wait. Going on would overwrite newer
      // typing or judge a text that is gone.
      if (form.value?.templateContent !== templateContent) return
      const { data = {} } = reply ?? {}
      // Either false or the corrected text; an empty correction is falsy too and leaves the form
      // as it is.
      const better = data.canAutoFix === true && textOf(data.sanitizedContent)
      if (better) form.value.templateContent = better
      const words = reply ? verdictOf(data) : 'AI 预检暂不可用，可直接按规范提交'
      // Stored with the text after the correction: if 'A' became 'B', the words belong to 'B' and
      // are hidden once the field holds anything else.
      verdict.value = { content: form.value.templateContent, words }
    },
    { failed: 'AI 预检失败' },
  )

  // ---------- How far they are ----------

  const lock = ref(false)
  // The draft reloads too, because a template approved just now should become selectable there.
  const loadAgain = () => Promise.all([applications.reload({ quiet: true }), draft.reload({ quiet: true })])

  const refresh = useAction(
    async ({ templateCode }: SmsTemplateApplication) => {
      await refreshSmsTemplate(templateCode, desk.appid)
      toastSuccess('已同步最新审核状态')
    },
    { lock, failed: '刷新审核状态失败', reload: loadAgain },
  )
  const refreshAll = useAction(
    async () => {
      // An application without a code is passed over even if pending, as the refresh call is
      // addressed by code.
      const waiting = (applications.value ?? []).filter(
        ({ templateCode, audit }) => templateCode && audit === PENDING,
      )
      const { values, failed } = await sixAtATime(waiting.slice(0, AT_ONCE), ({ templateCode }) =>
        refreshSmsTemplate(templateCode, quietly(desk.appid)),
      )
      // One success is enough for the success message: if 4 of 6 calls work, it names 4. An error
      // is told only when none worked, and then the first one speaks for the rest.
      if (!waiting.length) showHostToast('已刷新模板列表')
      else if (values.length) toastSuccess(`已同步 ${values.length} 条审核中模板`)
      else sayFailure(failed[0]!.error, '刷新审核状态失败')
    },
    { lock, failed: '刷新审核状态失败', reload: loadAgain },
  )

  return reactive({
    opened,
    tab,
    open,
    close,
    applications,
    scenes,
    scene,
    form,
    check,
    refresh,
    refreshAll,
    busy: lock,
    /** Of the text as it stands now */
    verdict: computed(() =>
      verdict.value?.content === form.value?.templateContent ? verdict.value?.words : undefined,
    ),
    pending: computed(() => applications.value?.filter(({ audit }) => audit === PENDING).length),
  })
}
