import { computed, onBeforeUnmount, reactive, ref } from 'vue'
import { sendSmsCode } from '@/services/api/account.ts'
import { toastSuccess } from '@/services/feedback.ts'
import type { At } from '@/services/request.ts'

const PAUSE = 60 // seconds before another code may be asked for

/** The key beside an SMS code: one request at a time, then a pause. */
export function useSmsCode() {
  const sending = ref(false)
  const left = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined

  function pause() {
    const end = performance.now() + PAUSE * 1000
    left.value = PAUSE
    timer = setInterval(() => {
      // By the clock: timers stand still while the user reads the message in another app
      left.value = Math.max(0, Math.ceil((end - performance.now()) / 1000))
      if (!left.value) clearInterval(timer)
    }, 1000)
  }
  onBeforeUnmount(() => clearInterval(timer))

  async function send(mobile: string, inviteCode?: string, at?: At) {
    sending.value = true
    try {
      await sendSmsCode(mobile, inviteCode, at)
      toastSuccess('验证码已发送')
      pause()
    } finally {
      sending.value = false
    }
  }

  return reactive({
    waiting: computed(() => sending.value || left.value > 0),
    text: computed(() => (left.value ? `${left.value}s` : sending.value ? '发送中...' : '获取验证码')),
    send,
  })
}
