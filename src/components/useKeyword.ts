import { ref, watch } from 'vue'

/** The search of a list that loads by itself when its filter changes: sent once more, a word loads it again. */
export function useKeyword(filter: { keyword: string }, reload: () => unknown) {
  const typed = ref('')
  watch(
    () => filter.keyword,
    (now) => (typed.value = now),
  )
  function search() {
    if (filter.keyword === typed.value) void reload()
    else filter.keyword = typed.value
  }
  return { typed, search }
}
