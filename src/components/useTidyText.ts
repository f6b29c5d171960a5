import { computed, ref, type Ref } from 'vue'

/**
 * A field that tidies what is written in it. What an input method still composes stands there as it is: were it
 * rewritten, it would come twice.
 */
export function useTidyText(text: Ref<string>, tidy: (typed: string) => string) {
  const composed = ref('')
  function read(event: Event) {
    const typed = (event.target as HTMLInputElement).value
    composed.value = (event as InputEvent).isComposing ? typed : ''
    text.value = tidy(typed)
  }
  /** Unless a key of the page has written something else meanwhile */
  const isWriting = () => composed.value && tidy(composed.value) === text.value
  return { shown: computed(() => (isWriting() ? composed.value : text.value)), read }
}
