/*
 * Keeps the invitation codes of the channels: lists them with their usage, makes them in batches
 * and deletes unused ones. The stock at the start is computed, with the first codes already used
 * by the VIP attendees. A used code is tied to its user by channel and name.
 */
import { paged, records, Refusal, stamp } from '../core.ts'
import { idsOf, keep, matching } from '../keep.ts'
import { attendees, type Attendee } from '../world.ts'

/** Codes that let people register by a channel, each for one person. */
interface InviteCode {
  id: number
  channelId: number
  /**
   * Worked out from the id alone. The odd factor has no divisor in common with 32 ** 6, so
   * different ids give different codes, as long as the product stays an exact integer (ids up to
   * about 23 million).
   */
  inviteCode: string
  isUse: number
  useByName: string
  useTime: string
  createOn: string
}

/** Neither I nor O, neither 0 nor 1: people read them out */
const signs = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'
/** Six signs that give nothing away of the next code */
const codeOf = (id: number) =>
  Array.from({ length: 6 }, (_, n) => signs[Math.floor(((id * 387_420_489) % 32 ** 6) / 32 ** n) % 32]).join(
    '',
  )

const newCode = (id: number, channelId: number, createOn: string): InviteCode => ({
  id,
  channelId,
  createOn,
  inviteCode: codeOf(id),
  isUse: 0,
  useByName: '',
  useTime: '',
})

const codes = records<InviteCode[]>(() => {
  const vips = attendees.value.filter(({ vip }) => vip)
  // The ids run from 60001 to 60126 and are then reversed, so the highest comes first.
  return Array.from({ length: 126 }, (_, n) => ({
    ...newCode(60_001 + n, 13, stamp(-30, '09:30:00')),
    ...(vips[n] && { isUse: 1, useByName: vips[n].contact, useTime: stamp(n - 25, '15:20:00') }),
  })).toReversed()
})

export const codeUsedBy = ({ channelId, contact }: Attendee) =>
  codes.value.find((code) => code.channelId === channelId && code.useByName === contact)?.inviteCode

/**
 * Above the ids of the initial codes, and never set back, so a deleted code's id isn't given out
 * again.
 */
let lastId = 61_000

keep(
  '/apply/applyinvitecode',
  codes,
  { one: 'applyInviteCode' },
  {
    'GET /list'({ query }) {
      const ofChannel = codes.value.filter(({ channelId }) => String(channelId) === query.channelId)
      // Counted before the search applies: the figures cover the whole channel, not the page
      // shown.
      const usedCount = ofChannel.filter(({ isUse }) => isUse).length
      const totalCount = ofChannel.length
      return {
        ...paged(matching(ofChannel, query), query),
        stats: { totalCount, usedCount, unusedCount: totalCount - usedCount },
      }
    },
    'POST /batchGenerate'({ body: { channelId, count } }) {
      const made = Array.from({ length: count }, () => newCode(++lastId, Number(channelId), stamp()))
      codes.value.unshift(...made)
      return { generatedCount: made.length }
    },
    'POST /delete'(call) {
      const gone = codes.value.filter(({ id }) => idsOf(call).includes(String(id)))
      // One used code in the selection keeps all of them.
      if (gone.some(({ isUse }) => isUse)) throw new Refusal('已使用的邀请码不能删除')
      codes.value = codes.value.filter((code) => !gone.includes(code))
    },
  },
)
