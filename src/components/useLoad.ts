import { computed, reactive, ref, shallowRef } from 'vue'
import { sayFailure } from './useAction.ts'
import { useBackOnline } from './useBackOnline.ts'
import { useLatest } from './useLatest.ts'

/**
 * One thing that a page shows: a record, a set of figures. A late reply never wins. What was loaded stays on screen
 * while a newer answer to the same question is on its way, or failed to come.
 */
export function useLoad<T, Question = undefined>(
  load: (question: Question) => Promise<T>,
  question?: () => Question,
) {
  const latest = useLatest()
  const value = shallowRef<T>()
  const phase = ref<'idle' | 'loading' | 'failed' | 'loaded'>('idle')
  const stale = ref(false)
  const error = shallowRef<unknown>()
  /** When the value on screen was loaded */
  const loadedAt = ref(0)
  let answered: string | undefined
  let newest: Promise<boolean> | undefined

  const state = computed(() => {
    if (value.value !== undefined) return 'filled'
    return phase.value === 'failed' ? 'failed' : 'loading'
  })

  function clear() {
    latest.drop()
    newest = undefined
    value.value = undefined
    stale.value = false
    phase.value = 'idle'
  }

  /** Answers whether it was loaded. Quiet: a background reload, which says nothing when it fails. */
  const reload = (how?: { quiet?: boolean }): Promise<boolean> => (newest = run(how))

  async function run({ quiet = false } = {}): Promise<boolean> {
    const asked = question?.() as Question
    const text = JSON.stringify(asked)
    if (text !== answered) clear()
    answered = text
    phase.value = 'loading'
    const outcome = await latest.run(() => load(asked))
    // Overtaken: what the newer one finds answers the same question
    if (!outcome) return (text === answered && newest) || false
    error.value = 'error' in outcome ? outcome.error : undefined
    if ('error' in outcome) {
      phase.value = 'failed'
      stale.value = true
      if (!quiet && value.value !== undefined) sayFailure(outcome.error, '加载失败，请检查网络后重试')
      return false
    }
    value.value = outcome.value
    stale.value = false
    loadedAt.value = Date.now()
    phase.value = 'loaded'
    return true
  }

  useBackOnline(() => phase.value === 'failed' && JSON.stringify(question?.()) === answered, reload)

  return reactive({
    value,
    state,
    reloading: computed(() => phase.value === 'loading'),
    /** The last reload that ended has failed; the value, if any, is an older one */
    stale,
    loadedAt,
    /** Why the last reload failed */
    error,
    reload,
    clear,
  })
}
