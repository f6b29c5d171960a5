import { computed, reactive, ref, shallowRef, watch, type Ref } from 'vue'
import { usePageTimer } from '@/components/page/pageContext.ts'
import { useLatest } from '@/components/useLatest.ts'
import { online } from '@/platform/network.ts'
import { previewStaffInvite, type StaffInvitePreview } from '@/services/api/account.ts'
import { isOutage, isRefusal } from '@/services/request.ts'
import { closedInvites, placesLeft, saysExpired } from './inviteRules.ts'

/** The page's banner says what fails: no toast over the fields. */
export const inBanner = { silentError: true }

/** The invite that a code stands for, and whether it is still open. `agreed`: nothing is asked before consent. */
export function useInvite(given: string, agreed: Ref<boolean>) {
  const code = ref(given.trim())
  const preview = shallowRef<StaffInvitePreview>()
  const checking = ref(false)
  /** What went wrong last */
  const problem = ref('')
  /** The server has refused it, whatever the preview says */
  const refusedAs = ref<keyof typeof closedInvites>()
  const latest = useLatest()
  /** The problem that the last check left, where nobody answered it */
  let unanswered = ''

  const now = ref(Date.now())
  usePageTimer(15_000, () => (now.value = Date.now()))

  const closed = computed(() => {
    const { expireAtMs } = preview.value ?? {}
    if (refusedAs.value === 'expired' || (expireAtMs && now.value >= Number(expireAtMs)))
      return closedInvites.expired
    const left = preview.value && placesLeft(preview.value)
    return refusedAs.value === 'full' || (left !== undefined && left <= 0) ? closedInvites.full : undefined
  })

  function forget() {
    latest.drop()
    checking.value = false
    preview.value = undefined
    refusedAs.value = undefined
  }

  /** What is known, or on its way, belongs to the code that stood here before. */
  function onTyped() {
    problem.value = ''
    forget()
  }

  function fail(error: unknown, fallback: string) {
    problem.value = (error instanceof Error && error.message) || fallback
    if (isRefusal(error) && saysExpired(problem.value)) refusedAs.value = 'expired'
  }

  async function check() {
    const asked = code.value.trim()
    if (!asked) return forget()
    if (!agreed.value) return
    checking.value = true
    unanswered = ''
    const outcome = await latest.run(() => previewStaffInvite(asked, inBanner))
    if (!outcome) return
    checking.value = false
    now.value = Date.now()
    refusedAs.value = undefined
    preview.value = 'value' in outcome ? outcome.value.data : undefined
    if (!('error' in outcome)) return
    fail(outcome.error, '邀请码核验失败，请检查后重试')
    if (isOutage(outcome.error)) unanswered = problem.value
  }
  watch(agreed, () => code.value && check(), { immediate: true })

  /** A tap elsewhere has left the code: what was tapped mustn't move before the tap is over. */
  const onLeft = () => setTimeout(check, 200)

  function take(scanned: string) {
    onTyped()
    code.value = scanned
    void check()
  }
  // By itself: `useBackOnline` would wait until somebody signs in. What else the banner says by now stays
  watch(online, (now) => now && unanswered && problem.value === unanswered && take(code.value))

  return reactive({ code, preview, checking, problem, refusedAs, closed, check, onTyped, onLeft, take, fail })
}

export type Invite = ReturnType<typeof useInvite>
