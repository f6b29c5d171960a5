import { ref, watch } from 'vue'
import { isOutOfReach } from '@/platform/http.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { parseHttpUrl } from '@/services/format/url.ts'
import { getServerName } from '@/services/request.ts'
import { getToken } from '@/services/session.ts'
import { defaultServerAddress } from '@/services/settings.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { useOfflineCheckinStore } from '@/stores/offlineCheckin.ts'
import { useAction } from './useAction.ts'

/** The backend that this device talks to, as staff type it. */
export function useServerAddress(saved: string) {
  const auth = useAuthStore()
  const offline = useOfflineCheckinStore()
  const address = ref('')
  watch(
    () => auth.serverBaseUrl,
    (url) => (address.value = url),
    { immediate: true },
  )
  void offline.hydrate()

  /** Nobody can tell another system from the same one under a second address: staff are told what would go there. */
  function questionOf() {
    const server = parseHttpUrl(address.value.trim() || defaultServerAddress)
    if (!server || getServerName(server.href) === getServerName()) return undefined
    const { pendingCount } = offline
    if (!getToken() && !pendingCount) return undefined // on the login page, another window may be signed in
    const scans = `本机还有 ${pendingCount} 条签到待补传，也会发往该服务器。如不属于它，请先取消，补传或删除后再更换。`
    return {
      title: '更换服务器',
      content: `本机将改用「${server.host}」，您的登录凭证也会发送给它。请确认该地址可信。${pendingCount ? scans : ''}`,
      confirmText: '确认更换',
      tone: 'warning',
    } as const
  }

  const save = useAction(
    () => {
      const isAddress = auth.setServerBaseUrl(address.value)
      if (!isAddress) toastWarning('服务地址须以 http:// 或 https:// 开头')
      // Saved, too: else a sign-in would blame the venue's signal
      else if (isOutOfReach(address.value))
        toastWarning('已保存，但 https 页面无法访问 http 地址，请改用 https 地址', 4000)
      else toastSuccess(saved)
      return isAddress
    },
    { ask: questionOf, failed: '保存失败，请重试' },
  )

  return { address, save }
}
