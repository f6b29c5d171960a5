/*
 * Keeps the registration channels, copies them within a conference or into another, and shifts
 * their times when a copied conference gets its dates. A channel stores its number of
 * registrations in `currentNumber`, apart from the orders, so the two can differ until
 * `reconcileNumbers` counts again.
 */
import { formOf } from './applyForm.ts'
import { orders } from '../ops-biz/applyOrders.ts'
import { keep, oneOf } from '../keep.ts'
import { channels, type ApplyChannel } from '../world.ts'

/** Registration channels: what each costs, whom it's for, and who is registered in it. */

/** Neither cancelled nor refunded */
const registered = ({ id }: ApplyChannel) =>
  orders.value.filter(
    ({ applyActivityChannelConfigId, status }) =>
      applyActivityChannelConfigId === id && status !== 2 && status !== 4,
  ).length

/**
 * A copied channel has no form under its own id, so `formOf` names the channel whose form it uses.
 */
const show = (channel: ApplyChannel) => ({
  ...channel,
  applyConfigCount: formOf(Number(channel.formOf ?? channel.id)).length,
})

/** With its form, and nobody in it yet */
function copy(source: ApplyChannel, changed: Partial<ApplyChannel>) {
  const id = Math.max(...channels.value.map((one) => one.id)) + 1
  // A copy of a copy points to the first channel too, not to the one between.
  const fresh = { currentNumber: 0, formOf: source.formOf ?? source.id, id }
  // A deep clone, because `moveChannels` changes price stages in place and would otherwise move
  // the source's as well. `changed` comes last and wins.
  channels.value.push({ ...structuredClone(source), ...fresh, ...changed })
  return id
}
/** Answers the new ids by the old ones. */
export const copyChannels = (from: string, to: string) =>
  new Map(
    channels.value
      .filter(({ activityId }) => activityId === from)
      .map((channel) => [String(channel.id), copy(channel, { activityId: to })]),
  )

export function moveChannels(of: string, later: (time: string) => string) {
  for (const channel of channels.value.filter(({ activityId }) => activityId === of)) {
    // `&&=` leaves an empty or missing time as it is, so no deadline appears where there was none.
    channel.deadline &&= later(channel.deadline)
    channel.priceSwitchAt &&= later(channel.priceSwitchAt)
    for (const stage of channel.priceTiers ?? []) stage.endTime &&= later(stage.endTime)
  }
}

keep(
  '/apply/applyactivitychannelconfig',
  channels,
  { one: 'applyActivityChannelConfig', show },
  {
    'GET /findByActivityId/:id': (_call, id) => ({
      result: channels.value.filter(({ activityId }) => activityId === id).map(show),
    }),
    'POST /save'({ body }) {
      // The 0 gives the first id, 1, when no channel is left.
      const id = Math.max(0, ...channels.value.map((one) => one.id)) + 1
      channels.value.push({ ...(body as ApplyChannel), id, currentNumber: 0, signTimeLimits: [] })
      return { id }
    },
    'GET /copy'({ query }) {
      const source = oneOf(channels.value, query.id, '报名通道不存在或已删除')
      copy(source, { name: `${source.name} 副本`, isShow: 0 })
    },
    'POST /reconcileNumbers/:id'(_call, id) {
      // Only channels whose number is off are changed and counted in the answer.
      const wrong = channels.value.filter(
        (one) => one.activityId === id && one.currentNumber !== registered(one),
      )
      wrong.forEach((one) => (one.currentNumber = registered(one)))
      return { calibratedCount: wrong.length }
    },
  },
)
