/*
 * Holds the subject, body and theme of a mail and decides what fills them: a saved template, else
 * the backend's default for the scene, else the built-in text. The last filling is kept beside the
 * content as `proposed`, and comparing the two tells typed text from proposed text. Scenes and
 * templates that arrive late replace the content only while nobody has typed anything or chosen a
 * template. Another scene starts all of this afresh.
 */
import { computed, reactive, ref, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { listAvailableMailTemplates, listMailScenes, previewMailTemplate } from '@/services/api/mail.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, textsOf } from '@/services/format/record.ts'
import {
  authorMailVariables,
  defaultMailSceneFor,
  paperMailTemplate,
  paperMailTemplates,
  reviewerMailVariables,
} from './paperMail.ts'
import type { MailRecipients } from './useMailRecipients.ts'
import type { PaperMailing } from './usePaperPage.ts'

/** What the mail says: the text of its scene, or a saved template over it, and what staff make of it. */
export function useMailText(
  page: PageState,
  mailing: PaperMailing,
  recipients: MailRecipients,
  appid: () => string,
) {
  const { audience } = mailing
  // A scene given with the mailing wins. Otherwise reviewers get the notice of assignment, and for
  // authors the scene follows from the records of their papers.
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
      // `appid()` is read when the request starts, so the mail channel should have loaded before;
      // until then it gives the page's own id.
      const query = { sceneCode, activityId: page.activityId, appid: appid() }
      const { list, data } = await listAvailableMailTemplates(query, page.at)
      return rowsOf(list ?? data).map((row) => ({
        ...textsOf(row, 'templateName', 'subjectTemplate', 'htmlContent', 'themeStyle'),
        id: normalizeId(row.id),
      }))
    },
    () => scene.value,
  )

  // ---------- Subject, body and letter paper ----------

  function contentOf(templateId = '') {
    // Each field falls back by itself, and `||` passes over empty strings too: a template with a
    // subject but no HTML takes its body from the scene. An id that matches no template gives the
    // scene's text.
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
  const content = reactive(contentOf())
  /** As the scene or the template has it: whatever differs was typed */
  let proposed = { ...content }
  // The values are copied into the same reactive object, so whatever is bound to `content` stays
  // bound, while `proposed` remains a separate copy that typing doesn't touch.
  function propose(templateId?: string) {
    proposed = contentOf(templateId)
    Object.assign(content, proposed)
  }
  // Comparing JSON works because both objects have the same keys in the same order. Text that was
  // typed and then put back counts as unedited.
  const isEdited = () => JSON.stringify(content) !== JSON.stringify(proposed)

  /** Somebody has chosen a template, or none */
  let chosen = false
  // The first template of the list is taken without being asked for; with an empty list the
  // scene's own text is proposed.
  watch([() => scenes.value, () => templates.value], () => {
    if (!chosen && !isEdited()) propose(templates.value?.[0]?.id)
  })

  function chooseScene(code: string) {
    scene.value = code
    chosen = false
    // Has to come before `propose`, so that the text is the new scene's default. Once its
    // templates arrive, the watcher above may put the first of them in. Anything typed is lost
    // here.
    templates.clear()
    preview.clear()
    propose()
    void templates.reload({ quiet: true })
  }
  function applyTemplate(templateId: string) {
    // Also set when the template is taken away, or the next reload would put the first one back.
    chosen = true
    propose(templateId)
    if (!templateId) toastSuccess('已恢复官方默认模板')
  }

  // ---------- What goes with it ----------

  const sender = reactive({ fromName: '', replyTo: '' })

  const letterRemoved = ref(false)
  /** The letter belongs to the notice of acceptance alone: a paper rejected later still has one. */
  const attachments = computed(() => {
    // With two or more records `others` isn't empty, so a mail to several authors carries no
    // letter.
    const [only, ...others] = mailing.audience === 'paper' ? mailing.records : []
    if (!only?.acceptanceLetterUrl || others.length) return []
    if (scene.value !== 'PAPER_ACCEPT' || letterRemoved.value) return []
    return [{ name: `《${only.title || '论文'}》录用通知函.pdf`, url: only.acceptanceLetterUrl }]
  })

  const preview = useLoad(async () => {
    const { subject, html: htmlContent, theme: themeStyle } = content
    const sent = {
      subject,
      htmlContent,
      themeStyle,
      params: recipients.rows[0]?.params,
      attachments: attachments.value,
    }
    // A failed preview is no error: the subject and HTML are then shown as they were typed.
    const shown = await previewMailTemplate(sent, page.at).catch(() => undefined)
    return { subject: shown?.subject || subject || '（空）', html: shown?.html || htmlContent }
  })
  const togglePreview = () => (preview.value ? preview.clear() : void preview.reload())

  return reactive({
    scene,
    chooseScene,
    scenes,
    sceneOptions: paperMailTemplates
      .filter((template) => template.audience === audience)
      .map(({ code, name, desc }) => ({ value: code as string, label: name, desc })),
    templates,
    applyTemplate,
    content,
    isEdited,
    variables: audience === 'paper' ? authorMailVariables : reviewerMailVariables,
    sender,
    attachments,
    letterRemoved,
    preview,
    togglePreview,
  })
}
