import { reactive, ref } from 'vue'
import { toastWarning } from '@/services/feedback.ts'
import { isPrivacyAgreed, recordPrivacyConsent } from '@/services/privacy.ts'

/** What every sign-in passes: the user's consent, and the dialog that asks for it or shows the agreements. */
export function useConsent() {
  const checkForUpdate = () =>
    void import('@/stores/updater.ts').then(
      ({ useUpdaterStore }) => useUpdaterStore().checkForUpdate(),
      () => undefined, // the next start checks again
    )
  const ticked = ref(isPrivacyAgreed())
  const dialog = reactive({
    visible: !ticked.value,
    mode: 'consent' as 'consent' | 'view',
    tab: 'privacy' as 'privacy' | 'service',
  })

  const open = (mode: typeof dialog.mode, tab: typeof dialog.tab) =>
    Object.assign(dialog, { visible: true, mode, tab })

  /** Unticking takes nothing back: it only holds up the next sign-in. */
  function onTick() {
    if (!ticked.value) return
    const isFirst = !isPrivacyAgreed()
    recordPrivacyConsent()
    if (isFirst) checkForUpdate()
  }

  function onAgree() {
    ticked.value = true
    checkForUpdate()
  }

  /** Whether the user may go on; if not, the dialog asks. */
  function pass(): boolean {
    if (ticked.value) {
      if (!isPrivacyAgreed()) recordPrivacyConsent()
      return true
    }
    open('consent', 'privacy')
    toastWarning('请先阅读并同意用户服务协议与隐私保护政策')
    return false
  }

  return { ticked, dialog, read: (tab: typeof dialog.tab) => open('view', tab), onTick, onAgree, pass }
}
