import { computed, reactive, ref, watch } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import { listAvailableCmsTemplates } from '@/services/api/microsite.ts'
import { toastSuccess } from '@/services/feedback.ts'
import type { ActivityForm } from './activityForm.ts'
import { matchTemplateByKeywords, sectionsOfTemplate, toCmsTemplate, type CmsTemplate } from './sections.ts'
import { activityBuildPresets, type ActivityBuildPreset } from './setupTables.ts'

interface NewForm {
  value?: ActivityForm
  fill: (fields: Partial<ActivityForm>) => void
}

/** What the microsite of a new conference begins with: a preset, a content template of the account, its sections. */
export function useSiteBuild(form: NewForm, appid: () => string) {
  const preset = ref(activityBuildPresets[0]!)
  const templates = useLoad(
    async (at: string) =>
      at ? ((await listAvailableCmsTemplates(at)).templates ?? []).map(toCmsTemplate) : [],
    appid,
  )
  watch(appid, () => void templates.reload({ quiet: true }), { immediate: true })

  /** What a new conference would lack, in words. Templates that failed to load get another chance first. */
  async function lacking(): Promise<string> {
    const isThere = templates.state !== 'failed' || (await templates.reload({ quiet: true }))
    return isThere ? '' : '九宫格内容模板未加载，新会议将没有首页板块'
  }

  /** Without a template there are no sections either. Its code is that of a skin, where it is a number. */
  function siteOf(template?: CmsTemplate, mode?: ActivityBuildPreset['sectionMode']) {
    const code = template?.templateCode ?? ''
    return {
      cmsTemplateId: template?.id ?? '',
      sections: template ? sectionsOfTemplate(template, mode) : [],
      ...(/^\d+$/.test(code) && { templateId: code }),
    }
  }
  const siteOfPreset = () =>
    siteOf(matchTemplateByKeywords(templates.value ?? [], preset.value), preset.value.sectionMode)

  /** The skin that came by itself: one that was chosen by hand stays */
  let usual = preset.value.templateCode
  function begin() {
    const { templateId = usual } = form.value ?? {}
    const isChosen = ![usual, preset.value.templateCode].includes(templateId)
    const site = { templateId, ...siteOfPreset() }
    usual = site.templateId
    form.fill(isChosen ? { ...site, templateId } : site)
  }
  // Another account has other templates; a form that begins anew has none yet
  watch([() => templates.value, () => form.value], begin)

  function applyBuildPreset(chosen: ActivityBuildPreset) {
    preset.value = chosen
    const { templateCode: templateId, pcTemplateId, isCountdown, liveNeedApply } = chosen
    Object.assign(form.value!, { templateId, pcTemplateId, isCountdown, liveNeedApply, ...siteOfPreset() })
    toastSuccess(`已套用「${chosen.name}」预设`)
  }

  return reactive({
    templates,
    lacking,
    applyBuildPreset,
    presetKey: computed(() => preset.value.key),
    applyCmsTemplate: (template: CmsTemplate) => void Object.assign(form.value!, siteOf(template)),
  })
}
