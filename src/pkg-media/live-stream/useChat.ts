/*
 * Holds the chat messages of the chosen hall, newest first, and keeps them fresh by timer, after a
 * change of hall and once the connection is back. Refreshing and paging back run through the same
 * `latest`, and a run without an outcome changes no messages. `total` is the server's count at the
 * last reload; readAgain compares with it to notice deletions, readOlder to see how far the pages
 * have moved.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { usePageTimer } from '@/components/page/pageContext.ts'
import { sayFailure } from '@/components/useAction.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { useLatest } from '@/components/useLatest.ts'
import { isCovered } from '@/platform/pages.ts'
import { listChatMessages } from '@/services/api/live.ts'
import { showHostToast } from '@/services/feedback.ts'
import { countOf, rowsOf } from '@/services/format/record.ts'
import { sixAtATime } from '@/services/manyCalls.ts'
import { joinNewest, joinOlder, toChatMessage, type ChatMessage } from './chat.ts'
import type { Halls } from './useHalls.ts'
import { useModeration } from './useModeration.ts'
import { useSpeech } from './useSpeech.ts'

const PAGE = 30

/** The chat room of the hall on screen: read every five seconds, spoken in and moderated. */
export function useChat(halls: Halls) {
  const { page } = halls
  const pushKey = computed(() => halls.chosen?.pushKey ?? '')
  const latest = useLatest()

  // shallowRef notices only a new array, so an update has to replace the list, not push into it.
  const messages = shallowRef<ChatMessage[]>([])
  const total = ref(0)
  const phase = ref<'loading' | 'loaded' | 'failed'>('loading')
  const loadedAt = ref(0)
  const loadingMore = ref(false)
  const error = shallowRef<unknown>()

  const readPage = async (number: number) => {
    const { list, totalCount } = await listChatMessages(
      { pushKey: pushKey.value, page: number, limit: PAGE },
      page.at,
    )
    const rows = rowsOf(list).map(toChatMessage)
    return { rows, total: countOf(totalCount, rows.length) }
  }

  async function readAgain() {
    const newest = await readPage(1)
    // The count hasn't fallen, so the newest page is enough and is joined to what is held.
    if (newest.total >= total.value) return { ...newest, rows: joinNewest(newest.rows, messages.value) }
    // Some are gone for good, further down perhaps: whoever reads there keeps their place
    const unfolded = Math.ceil(Math.min(newest.total, messages.value.length) / PAGE)
    // With 75 messages held and 74 left on the server, unfolded is 3, so pages 2 and 3 are read
    // again as well. With 20 left, page 1 is all there is.
    const further = Array.from({ length: Math.max(0, unfolded - 1) }, (_, n) => n + 2)
    const { values, failed } = await sixAtATime(further, readPage)
    // One missing page would leave a hole in the list, so the whole reload fails and the held
    // messages stay.
    if (failed[0]) throw failed[0].error
    return { ...newest, rows: values.reduce((held, { rows }) => joinOlder(held, rows), newest.rows) }
  }

  async function reload() {
    // Without a key there is no room to ask for, but the phase still has to leave 'loading'.
    if (!pushKey.value) return void (phase.value = 'loaded')
    const outcome = await latest.run(readAgain)
    if (!outcome) return
    error.value = 'error' in outcome ? outcome.error : undefined
    if ('error' in outcome) return void (phase.value = 'failed')
    messages.value = outcome.value.rows
    total.value = outcome.value.total
    loadedAt.value = Date.now()
    phase.value = 'loaded'
  }

  useBackOnline(() => phase.value === 'failed', reload)

  /** Pages count from the newest message: what was written since the last reload moves the older ones down. */
  async function readOlder(arrived = 0): Promise<ChatMessage[]> {
    // 65 held messages lead to page 3, which holds numbers 61 to 90; joinOlder drops the five that
    // are there already.
    const { rows, total: now } = await readPage(Math.floor((messages.value.length + arrived) / PAGE) + 1)
    const since = now - total.value
    // With 60 held and 35 written since the last reload, page 3 holds only messages that are
    // known. The difference of 35 is not below PAGE, so the second round reads page 4, for 95
    // messages, and then 35 - 35 = 0 ends it.
    return since - arrived < PAGE ? rows : readOlder(since)
  }

  async function more() {
    if (loadingMore.value) return
    loadingMore.value = true
    const outcome = await latest.run(() => readOlder())
    // Reset before the outcome is looked at, or a dropped or failed read would block paging and
    // the timer for good.
    loadingMore.value = false
    if (!outcome) return
    if ('error' in outcome) return sayFailure(outcome.error, '加载失败，请检查网络后重试')
    messages.value = joinOlder(messages.value, outcome.value)
  }

  // `total` has to go back to 0 with the list, or a next hall with fewer messages would look like
  // one where some were deleted.
  function clear() {
    latest.drop()
    messages.value = []
    total.value = 0
    loadingMore.value = false
    phase.value = 'loading'
  }

  const { loadUsers, ...moderation } = useModeration(page, messages, reload)
  // A fresh list of halls rereads the chat too, but only another key empties it first.
  watch([pushKey, () => halls.load.loadedAt], ([key], [before]) => {
    if (key !== before) clear()
    void reload()
    void loadUsers()
  })

  const syncing = ref(true)
  // A beat is skipped while older messages are being fetched, because a reload would compete with
  // them for the same `latest`.
  usePageTimer(5000, () => (syncing.value && !isCovered() && !loadingMore.value ? reload() : undefined))
  function turnSync() {
    syncing.value = !syncing.value
    showHostToast(syncing.value ? '已开启 5 秒聊天室自动同步' : '已暂停聊天室自动同步')
    if (syncing.value) void reload()
  }

  return reactive({
    messages,
    total,
    phase,
    error,
    loadedAt,
    loadingMore,
    more,
    reload,
    pushKey,
    stale: computed(() => phase.value === 'failed' && messages.value.length > 0),
    syncing,
    turnSync,
    ...useSpeech(page, pushKey, reload),
    ...moderation,
  })
}
