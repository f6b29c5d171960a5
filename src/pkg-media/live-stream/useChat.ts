import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { usePageTimer } from '@/components/page/pageContext.ts'
import { useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useLatest } from '@/components/useLatest.ts'
import { isCovered } from '@/platform/pages.ts'
import { chooseFiles, PICTURES } from '@/platform/files.ts'
import { shrinkPicture } from '@/platform/pictures.ts'
import {
  changeChatTaboo,
  cleanChatRoom,
  listChatMessages,
  listChatUsers,
  sendChatImage,
  sendChatMessage,
  withdrawChatMessage,
} from '@/services/api/live.ts'
import { hostDialog, showHostToast, toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { countOf, isOne, rowsOf } from '@/services/format/record.ts'
import { sixAtATime } from '@/services/manyCalls.ts'
import { chatSenderRoles, joinNewest, joinOlder, toChatMessage, type ChatMessage } from './chat.ts'
import type { Halls } from './useHalls.ts'

const PAGE = 30

/** The chat room of the hall on screen: read every five seconds, and moderated. */
export function useChat(halls: Halls) {
  const { page } = halls
  const pushKey = computed(() => halls.chosen?.pushKey ?? '')
  const latest = useLatest()

  // ---------- Messages ----------

  const messages = shallowRef<ChatMessage[]>([])
  const total = ref(0)
  const phase = ref<'loading' | 'loaded' | 'failed'>('loading')
  const loadedAt = ref(0)
  const loadingMore = ref(false)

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
    if (newest.total >= total.value) return { ...newest, rows: joinNewest(newest.rows, messages.value) }
    // Some are gone for good, further down perhaps: whoever reads there keeps their place
    const unfolded = Math.ceil(Math.min(newest.total, messages.value.length) / PAGE)
    const further = Array.from({ length: Math.max(0, unfolded - 1) }, (_, n) => n + 2)
    const { values, failed } = await sixAtATime(further, readPage)
    if (failed[0]) throw failed[0].error
    return { ...newest, rows: values.reduce((held, { rows }) => joinOlder(held, rows), newest.rows) }
  }

  async function reload() {
    if (!pushKey.value) return void (phase.value = 'loaded')
    const outcome = await latest.run(readAgain)
    if (!outcome) return
    if ('error' in outcome) return void (phase.value = 'failed')
    messages.value = outcome.value.rows
    total.value = outcome.value.total
    loadedAt.value = Date.now()
    phase.value = 'loaded'
  }

  /** Pages count from the newest message: what was written since the last reload moves the older ones down. */
  async function readOlder(arrived = 0): Promise<ChatMessage[]> {
    const { rows, total: now } = await readPage(Math.floor((messages.value.length + arrived) / PAGE) + 1)
    const since = now - total.value
    return since - arrived < PAGE ? rows : readOlder(since)
  }

  async function more() {
    if (loadingMore.value) return
    loadingMore.value = true
    const outcome = await latest.run(() => readOlder())
    loadingMore.value = false
    if (!outcome) return
    if ('error' in outcome) return void showHostToast('加载失败，请检查网络后重试', { tone: 'error' })
    messages.value = joinOlder(messages.value, outcome.value)
  }

  function clear() {
    latest.drop()
    messages.value = []
    total.value = 0
    loadingMore.value = false
    phase.value = 'loading'
  }
  watch([pushKey, () => halls.load.loadedAt], ([key], [before]) => {
    if (key !== before) clear()
    void reload()
    void loadUsers()
  })

  const syncing = ref(true)
  usePageTimer(5000, () => (syncing.value && !isCovered() && !loadingMore.value ? reload() : undefined))
  function turnSync() {
    syncing.value = !syncing.value
    showHostToast(syncing.value ? '已开启 5 秒聊天室自动同步' : '已暂停聊天室自动同步')
    if (syncing.value) void reload()
  }

  // ---------- Speaking ----------

  const draft = reactive({ text: '', role: chatSenderRoles[0]!, title: '' })
  useDraft(() => draft.text.trim() !== '', {
    title: '放弃未发送的发言',
    content: '已填写的内容还没有发送。',
  })
  const sender = computed(() => draft.role || draft.title.trim() || chatSenderRoles[0]!)

  const send = useAction(
    async (key: string) => {
      const msg = draft.text.trim()
      if (!msg || !key) return false
      const { activityId, at } = page
      const senderName = sender.value
      await sendChatMessage({ pushKey: key, activityId, msg, senderName }, at)
      if (draft.text.trim() === msg) draft.text = ''
      toastSuccess(`已以「${senderName}」身份发送`)
    },
    { failed: '发送发言失败，请重试', reload, unsure: '上次发言结果未确认，可能已经发出。仍要再发一次吗？' },
  )

  const sending = ref(false)
  const postPicture = useAction(
    async (file: File, key: string, senderName: string) => {
      await sendChatImage(
        await shrinkPicture(file),
        { activityId: page.activityId, pushKey: key, senderName },
        page.at,
      )
      toastSuccess('图片弹幕已发送')
    },
    { failed: '图片发送失败，请重试', reload, lock: sending },
  )
  async function sendPicture() {
    const key = pushKey.value
    const [file] = await chooseFiles({ accept: PICTURES })
    if (!file || !key) return
    const who = sender.value
    const question = {
      title: '发送图片弹幕',
      content: `确认以「${who}」身份向当前直播间发送选中的图片吗？`,
      confirmText: '确认发送',
    }
    if (await hostDialog.confirm(question)) await postPicture(file, key, who)
  }

  // ---------- Moderating ----------

  /** Said by the server's list of users, or changed here: it holds for all messages of somebody */
  const muted = reactive(new Map<string, boolean>())
  const userIds = new Map<string, string>()
  const isMuted = ({ userId, muted: then }: ChatMessage) => userId !== '' && (muted.get(userId) ?? then)

  const latestUsers = useLatest()
  async function loadUsers() {
    const outcome = await latestUsers.run(() => listChatUsers(page.activityId, page.at))
    if (!outcome || 'error' in outcome) return // the messages tell, too
    for (const row of rowsOf(outcome.value.page?.list)) {
      const userId = normalizeId(row.userId)
      userIds.set(userId, normalizeId(row.id))
      muted.set(userId, isOne(row.isTaboo))
    }
  }

  const mute = useAction(
    async ({ userId, name }: ChatMessage, isTaboo: 0 | 1, key: string) => {
      const id = userIds.get(userId) || undefined
      await changeChatTaboo({ id, userId, activityId: page.activityId, pushKey: key, isTaboo }, page.at)
      latestUsers.drop()
      muted.set(userId, isTaboo === 1)
      toastSuccess(isTaboo ? `已禁言「${name}」` : `已为「${name}」解禁`)
    },
    {
      ask: ({ name }, isTaboo) =>
        isTaboo
          ? {
              title: '禁言直播间观众',
              content: `确认禁言「${name}」吗？禁言后该观众无法继续发言，其历史刷屏消息将被隐藏。`,
              confirmText: '确认禁言',
              tone: 'danger',
            }
          : {
              title: '解除观众禁言',
              content: `确认解除「${name}」的禁言状态，恢复其在聊天室发言权限吗？`,
              confirmText: '确认解禁',
            },
      failed: '操作失败，请重试',
      reload,
      recheck: () => Promise.all([loadUsers(), reload()]),
    },
  )

  const withdraw = useAction(
    async ({ index, key }: ChatMessage, room: string) => {
      await withdrawChatMessage({ pushKey: room, index }, page.at)
      // It may stand below the page that is read again
      messages.value = messages.value.map((one) => (one.key === key ? { ...one, withdrawn: true } : one))
      toastSuccess('已撤回该发言')
    },
    {
      ask: ({ name, picture, text }) => ({
        title: '撤回聊天室发言',
        content: `确认撤回「${name}」的发言：“${picture ? '[图片消息]' : text.slice(0, 32)}”？`,
        confirmText: '确认撤回',
        tone: 'danger',
      }),
      failed: '撤回发言失败，请重试',
      reload,
    },
  )

  const clean = useAction(
    async (_name: string, key: string) => {
      await cleanChatRoom(key, page.at)
      toastSuccess('聊天室已一键清屏')
    },
    {
      ask: (name) => ({
        title: '高危确认：清空聊天室',
        content: `确认一键清空「${name}」当前直播间的全部聊天消息吗？清空后历史互动记录将永久消失且不可恢复！`,
        confirmText: '确认清屏',
        tone: 'danger',
      }),
      failed: '清空聊天室失败，请重试',
      reload,
    },
  )

  return reactive({
    messages,
    total,
    phase,
    loadedAt,
    loadingMore,
    more,
    reload,
    pushKey,
    stale: computed(() => phase.value === 'failed' && messages.value.length > 0),
    syncing,
    turnSync,
    draft,
    sender,
    send,
    sending,
    sendPicture,
    isMuted,
    mute,
    withdraw,
    clean,
  })
}
