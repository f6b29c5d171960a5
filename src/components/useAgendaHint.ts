import { computed, ref } from 'vue'
import { readCmsAgendaHint } from '@/services/agendaHandoff.ts'
import { dismissAiImportCmsAgendaHint } from '@/services/api/agendaImport.ts'
import type { PageState } from './page/usePage.ts'
import { useLoad } from './useLoad.ts'

/** Files of the microsite that hold an agenda: offered to the AI until somebody puts the offer away. */
export function useAgendaHint(page: PageState) {
  const hint = useLoad(() => readCmsAgendaHint(page.activityId, page.at))
  /** The hint that somebody has put away */
  const dismissed = ref<string>()
  const files = computed(() => {
    const { shouldRemind, fingerprint, agendaCandidates } = hint.value ?? {}
    return shouldRemind && fingerprint !== dismissed.value ? agendaCandidates! : []
  })
  function dismiss() {
    const fingerprint = hint.value!.fingerprint
    dismissed.value = fingerprint
    if (fingerprint) void dismissAiImportCmsAgendaHint(page.activityId, fingerprint, page.at).catch(() => {})
  }
  return {
    hint,
    files,
    dismiss,
    reason: computed(() => hint.value?.reasonText ?? ''),
    reloadHint: () => hint.reload({ quiet: true }),
  }
}
