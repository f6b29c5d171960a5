/*
 * Keeps two maps by user id, one of mute states and one of record ids, and builds three actions on
 * the chat room that ask before they run. loadUsers fills both maps; mute takes the record id from
 * one and writes the new state into the other. isMuted lays the map of states over what a message
 * says of itself. withdraw marks its message in the list passed in, while clean leaves the list to
 * the reload.
 */
import { reactive, type Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLatest } from '@/components/useLatest.ts'
import { changeChatTaboo, cleanChatRoom, listChatUsers, withdrawChatMessage } from '@/services/api/live.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isOne, rowsOf } from '@/services/format/record.ts'
import type { ChatMessage } from './chat.ts'

/** Who may speak in the chat room, and what is taken out of it. */
export function useModeration(page: PageState, messages: Ref<ChatMessage[]>, reload: () => unknown) {
  /** Said by the server's list of users, or changed here: it holds for all messages of somebody */
  const muted = reactive(new Map<string, boolean>())
  // Not reactive: nothing is drawn from it, mute alone looks into it when it runs.
  const userIds = new Map<string, string>()
  // The map wins even when it holds false: a message that came as muted shows as free once its
  // sender is freed. Messages without a user id never count as muted, since they would all share
  // one key.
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
      // Somebody who isn't in the list, or has an empty record id there, goes out with undefined
      // and is known by userId alone.
      const id = userIds.get(userId) || undefined
      await changeChatTaboo({ id, userId, activityId: page.activityId, pushKey: key, isTaboo }, page.at)
      // A list asked for before this change may still carry the old state, so it's dropped before
      // the new one is set.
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
      // Both are read again, because isMuted draws on the list of users and on the messages.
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

  return { loadUsers, isMuted, mute, withdraw, clean }
}
