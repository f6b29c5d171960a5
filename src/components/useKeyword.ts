import { ref } from 'vue'

/** A search counts once it's sent: what is half typed narrows no list that happens to reload. */
export function useKeyword(filter: { keyword: string }, reload: () => unknown) {
  const typed = ref('')
  function search() {
    if (filter.keyword === typed.value) void reload()
    else filter.keyword = typed.value
  }
  return { typed, search }
}
