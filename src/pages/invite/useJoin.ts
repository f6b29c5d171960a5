/*
 * Takes a worker from an invite to a signed-in session. Both asking for an SMS code and joining
 * need consent first, then stop at the first fault, which goes into the invite's banner. Joining
 * posts the form under a lock; a reply with a token is stored as the login before the context is
 * refreshed and the page is left. A failure is either put in the banner, or thrown on to the
 * shared action when nobody knows whether it went through.
 */
import { reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useSmsCode } from '@/components/useSmsCode.ts'
import { relaunch, switchTab } from '@/platform/pages.ts'
import { addressOf, HOME } from '@/platform/routes.ts'
import { joinStaffInvite, type StaffInviteJoinReply } from '@/services/api/account.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isMobile } from '@/services/format/mobile.ts'
import { firstProblem } from '@/services/format/words.ts'
import { getServerName, isRefusal, isUnconfirmed } from '@/services/request.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { saysFull } from './inviteRules.ts'
import { inBanner, type Invite } from './useInvite.ts'

/** A second try would take a second place. */
const unsure = '上次提交结果未确认，可能已经加入。请先到登录页，用该手机号短信登录核对。'

/** Joins a conference's staff: the phone is proved by an SMS code. Whatever fails is said in the invite's banner. */
export function useJoin(invite: Invite, mayGoOn: () => boolean) {
  const auth = useAuthStore()
  const form = reactive({ name: '', mobile: '', smsCode: '' })
  const sms = useSmsCode()

  /** Stops at the first thing that is wrong, and says it. */
  function isRight(faults: [boolean, string][]) {
    // A closed invite outranks the fields' faults; when nothing is wrong, the assignment also
    // clears the banner.
    invite.problem = invite.closed?.title ?? firstProblem(faults)
    return !invite.problem
  }

  async function sendCode() {
    const code = invite.code.trim()
    if (sms.waiting || !mayGoOn()) return
    const right = isRight([
      [!code, '请先输入或扫描本场邀请码'],
      [!isMobile(form.mobile), '请先输入正确的 11 位手机号'],
    ])
    if (!right) return
    await sms
      .send(form.mobile.trim(), code, inBanner)
      .catch((error: unknown) => invite.fail(error, '验证码发送失败，请稍后重试'))
  }

  const typed = () => ({
    code: invite.code.trim(),
    name: form.name.trim(),
    mobile: form.mobile.trim(),
    smsCode: form.smsCode.trim(),
  })
  const joining = ref(false)
  const send = useAction(
    async () => {
      // Taken before the request, so that the token is stored with the server name that held when
      // it was sent.
      const server = getServerName()
      const reply = await joinStaffInvite(typed(), inBanner).catch(refuse)
      // refuse has filled the banner and returned nothing.
      if (!reply) return false
      await enter(reply, server)
    },
    {
      failed: '入组失败，请重试',
      unsure,
      // The check writes its own failure to the same banner, so the warning has to come after it.
      recheck: async () => {
        await invite.check()
        invite.problem = unsure
      },
      lock: joining,
    },
  )

  /** What is wrong is said before any question. */
  async function join() {
    if (joining.value || !mayGoOn()) return
    const { code, name, mobile, smsCode } = typed()
    const right = isRight([
      [!code || !name || !isMobile(mobile), '请完整填写邀请码、您的真实姓名与正确的 11 位手机号'],
      [!smsCode, '请填写手机短信验证码以确认本人身份'],
    ])
    if (right) await send()
  }

  function refuse(error: unknown) {
    if (isUnconfirmed(error)) throw error
    invite.fail(error, '入组失败，请检查邀请码与验证码后重试')
    // Marks the invite full even if its preview still counts places; an expiry that fail() has
    // noted stands.
    if (!invite.refusedAs && invite.preview && isRefusal(error) && saysFull(invite.problem))
      invite.refusedAs = 'full'
  }

  async function enter({ token, user, appid = '', ...joined }: StaffInviteJoinReply, server: string) {
    if (!token) return void (invite.problem = '入组返回凭证为空，请联系会议主控重试')
    auth.applyLoginSuccess(token, user ?? null, appid.trim(), server)
    const activityId = normalizeId(joined.joinedActivityId)
    if (activityId) auth.setCurrentActivity(activityId, joined.joinedActivityName, appid.trim() || undefined)
    // The login is stored by now, so a failed refresh mustn't keep anyone out: allSettled doesn't
    // reject.
    await Promise.allSettled([
      auth.refreshContext(activityId || undefined),
      activityId && auth.refreshActivityEntitlement(activityId, true),
    ])
    toastSuccess('入组成功')
    await new Promise((resolve) => setTimeout(resolve, 300)) // long enough to be read as an answer
    if (activityId) relaunch(addressOf('pages/hub/index', { activityId }))
    else switchTab(`/${HOME}`)
  }

  return { form, sms, sendCode, join, joining }
}
