/*
 * Turns one key press into text: `hold` records until `release` aborts the signal, then the speech
 * is recognised and a non-empty result goes to `onText`. The controller in `held` stands for the
 * current press and also drives `recording`.
 */
import { computed, onScopeDispose, reactive, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { recordSpeech } from '@/platform/recorder.ts'
import { recognizeCopilotVoice } from '@/services/api/copilot.ts'
import { toastError, toastWarning, whileLoading } from '@/services/feedback.ts'
import { textOf } from '@/services/format/record.ts'

/** Records while the key is held, and hands on what was said. */
export function useVoiceInput(onText: (text: string) => void) {
  const held = shallowRef<AbortController>()
  // Set when the scope ends, so a recording that finishes afterwards isn't sent to be recognised.
  let closed = false

  function release() {
    held.value?.abort()
    held.value = undefined
  }
  onScopeDispose(() => {
    closed = true
    release()
  })

  async function hold() {
    if (held.value) return
    const press = (held.value = new AbortController())
    // Clears only its own press. Without the comparison, an older recording that ends late would
    // abort a newer one.
    const letGo = () => held.value === press && release()
    try {
      const speech = await recordSpeech(press.signal).finally(letGo) // it may have ended by itself
      if (!closed) await recognize(speech)
    } catch (error) {
      const { message } = error as Error
      toastError(message ? `录音失败：${message}` : '录音启动失败，请检查麦克风权限', 2600)
    }
  }

  const recognize = useAction(
    async (speech?: File) => {
      const text = speech && (await toText(speech))
      if (text) onText(text)
      else toastWarning('未识别到有效语音内容')
    },
    { failed: '语音识别失败', cut: 28 },
  )

  async function toText(speech: File) {
    const { data, text } = await whileLoading('语音识别中...', () => recognizeCopilotVoice(speech))
    // `Object(data)` turns null or undefined into an empty object, so reading `text` can't throw
    // and the outer `text` is used instead.
    return textOf(typeof data === 'string' ? data : (Object(data).text ?? text))
  }

  return reactive({ recording: computed(() => !!held.value), hold, release })
}
