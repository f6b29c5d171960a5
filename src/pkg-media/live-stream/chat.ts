import { normalizeId } from '@/services/format/id.ts'
import { isOne, textOf, type Row } from '@/services/format/record.ts'

/** The chat of a live room, the newest message first. */

export type ChatMessage = ReturnType<typeof toChatMessage>

export function toChatMessage(row: Row) {
  const index = row.index === undefined || row.index === null ? '' : String(row.index)
  const text = textOf(row.msg) || textOf(row.content)
  return {
    /** Where a withdrawal finds it; empty for those that can't be withdrawn */
    index,
    key: textOf(row.uuid) || index || `${textOf(row.createOn)} ${normalizeId(row.userId)} ${text}`,
    userId: normalizeId(row.userId),
    name: textOf(row.nickname) || textOf(row.username) || '观众',
    official: Number(row.roleId) === 1,
    time: textOf(row.createOn),
    picture: textOf(row.type) === 'img' ? textOf(row.msg) : '',
    text,
    withdrawn: isOne(row.isBack),
    muted: isOne(row.isTaboo),
  }
}

/** Where `older` goes on after the last message that both have; -1: the two don't meet */
function lastShared(known: readonly ChatMessage[], older: readonly ChatMessage[]) {
  const keys = new Set(known.map(({ key }) => key))
  return older.findLastIndex(({ key }) => keys.has(key))
}

/**
 * The newest page over what was there: older messages stay only where the two meet. Otherwise some were missed
 * between them, or the room was cleared, and the list begins anew.
 */
export function joinNewest(newest: readonly ChatMessage[], held: readonly ChatMessage[]): ChatMessage[] {
  const last = lastShared(newest, held)
  return last < 0 ? [...newest] : [...newest, ...held.slice(last + 1)]
}

/** A further page below what is there. It may begin with messages that moved down meanwhile. */
export const joinOlder = (held: readonly ChatMessage[], page: readonly ChatMessage[]): ChatMessage[] => [
  ...held,
  ...page.slice(lastShared(held, page) + 1),
]

export const chatSenderRoles = ['主持人', '会务组', '管理员']
export const chatQuickPhrases = [
  '欢迎进入直播间',
  '讲义可在微站下载',
  '稍后进入问答环节',
  '请扫码签到领取学分',
  '信号正常，卡顿请刷新',
]
