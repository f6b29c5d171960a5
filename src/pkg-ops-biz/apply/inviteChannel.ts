import { CODE_EACH, type Channel } from '@/components/useChannels.ts'
import { isOne } from '@/services/format/record.ts'

/** How likely a channel has codes: by its own settings, then by its name */
function inviteChannelScore({ isNeedInvite, isInviteCode, name }: Channel): number {
  const mode = Number(isNeedInvite ?? 0)
  if (mode === CODE_EACH) return 4
  if (mode > 0 || isOne(isInviteCode)) return 3
  return name.includes('邀请码') ? 2 : 0
}

const MOST = 8 // channels that are asked whether they have codes

/** The likeliest channel that has codes; where none has, the likeliest. */
export async function pickInviteChannel(
  channels: readonly Channel[],
  countCodes: (channelId: string) => Promise<number>,
): Promise<string> {
  const ranked = channels.toSorted((a, b) => inviteChannelScore(b) - inviteChannelScore(a))
  const asked = ranked.length > 1 ? ranked.slice(0, MOST) : []
  const counts = await Promise.all(asked.map(({ id }) => countCodes(id).catch(() => 0)))
  return (asked.find((_, n) => counts[n]! > 0) ?? ranked[0])?.id ?? ''
}
