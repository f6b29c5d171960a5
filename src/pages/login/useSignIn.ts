import { reactive, ref, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useSmsCode } from '@/components/useSmsCode.ts'
import { resumePages, switchTab } from '@/platform/pages.ts'
import { HOME } from '@/platform/routes.ts'
import { passwordLogin, selectAccountLogin, smsLogin, type LoginReply } from '@/services/api/account.ts'
import { toastError, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isMobile, readMobile } from '@/services/format/mobile.ts'
import { getServerName } from '@/services/request.ts'

export interface LoginCandidate {
  userId: string
  username: string
  appid: string
}

/** Signs in by password or SMS code. `mayGoOn` asks for the user's consent first. */
export function useSignIn(mayGoOn: () => boolean) {
  const form = reactive({ username: '', password: '', mobile: '', code: '' })
  /** Several accounts share this identity: one must be chosen */
  const choice = shallowRef<{ ticket: string; candidates: LoginCandidate[] }>()
  const sms = useSmsCode()

  function offerChoice({ candidates = [], selectTicket = '' }: LoginReply) {
    const ticket = selectTicket.trim()
    if (!candidates.length) return toastWarning('没有可选择的账号')
    if (!ticket) return toastWarning('多账号选择凭证缺失，请重试登录')
    choice.value = {
      ticket,
      candidates: candidates.map(({ userId, username = '', appid = '' }) => ({
        userId: normalizeId(userId),
        username,
        appid,
      })),
    }
  }

  async function enter(login: () => Promise<LoginReply>) {
    const { useAuthStore } = await import('@/stores/auth.ts') // first: if it gets lost, that costs no SMS code
    const server = getServerName()
    const reply = await login()
    const { token, user, appid, needSelectAccount, candidates } = reply
    if (needSelectAccount && (candidates || !token)) return offerChoice(reply)
    if (!token) return toastError('登录凭证为空')
    choice.value = undefined
    const auth = useAuthStore()
    // Whoever is back goes on in the account that they had chosen: pages may wait that belong to it
    const tenant = (auth.isOwner(user, server) && auth.activeAppid) || appid
    auth.applyLoginSuccess(token, user ?? null, tenant, server)
    await auth.refreshContext().catch(() => {})
    toastSuccess('登录成功')
    await new Promise((resolve) => setTimeout(resolve, 220)) // long enough to be read as an answer
    if (!resumePages()) switchTab(`/${HOME}`)
  }

  const lock = ref(false)
  const options = { failed: '登录失败，请重试', lock }

  const byPassword = useAction(async () => {
    const username = readMobile(form.username) // or a name of their own
    if (!mayGoOn()) return
    if (!username || !form.password) return toastWarning('请填写账号与密码')
    await enter(() => passwordLogin({ username, password: form.password }))
  }, options)

  const bySms = useAction(async () => {
    const [mobile, code] = [form.mobile.trim(), form.code.trim()]
    if (!mayGoOn()) return
    if (!isMobile(mobile) || !code) return toastWarning('请输入手机号与验证码')
    await enter(() => smsLogin({ mobile, code }))
  }, options)

  const choose = useAction(async (selectUserId: string) => {
    await enter(() => selectAccountLogin({ selectTicket: choice.value!.ticket, selectUserId }))
  }, options)

  const sendCode = useAction(
    async () => {
      if (sms.waiting || !mayGoOn()) return
      if (!isMobile(form.mobile)) return toastWarning('请输入正确的 11 位手机号')
      await sms.send(form.mobile.trim())
    },
    { failed: '验证码发送失败，请稍后重试' },
  )

  return { form, busy: lock, choice, sms, byPassword, bySms, choose, sendCode }
}
