import { serverDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { tripIdsOf, type Group, type Vehicle } from './shuttleRecords.ts'
import { ANY_HOTEL } from './strategy.ts'

/** What is set when a car is sent for a group: proposed, typed and sent. */
export type Draft = ReturnType<typeof newDraft>

export const newDraft = (group?: Group) => ({
  destinationName: group?.destinationName || ANY_HOTEL,
  pickupPoint: group?.pickupPoint || `${group?.terminalOrExit ?? ''} 出站到达口`.trim(),
  scheduledPickupTime: group?.scheduledPickupTime ?? '',
  remarks: '',
  sendSmsToDriver: true,
  sendSmsToGuests: true,
})

/** Only what the server has a proposal for */
export function toPreset(row: Row = {}) {
  const texts = Object.entries(textsOf(row, 'destinationName', 'pickupPoint', 'scheduledPickupTime'))
  const flags = (['sendSmsToDriver', 'sendSmsToGuests'] as const).filter((name) => textOf(row[name]))
  return {
    ...textsOf(row, 'destinationNote', 'recommendedVehicleReason', 'vipReason'),
    draft: Object.fromEntries([
      ...texts.filter(([, text]) => text),
      ...flags.map((name) => [name, ['1', 'true'].includes(textOf(row[name]))]),
    ]) as Partial<Draft>,
    vehicleId: normalizeId(row.recommendedVehicleId) || normalizeId(row.vehicleId),
    isVip: ['1', 'true'].includes(textOf(row.isVipBatch)),
  }
}

/** Idle ones first. Those on the road can be chosen, too: they may be back in time. */
export function vehicleChoices(idle: readonly Vehicle[], fleet: readonly Vehicle[]): Vehicle[] {
  const known = new Set(idle.map(({ id }) => id))
  return [...idle, ...fleet.filter(({ id }) => !known.has(id))].toSorted((a, b) => a.status - b.status)
}

export function bestVehicle(choices: readonly Vehicle[], guests: number): Vehicle | undefined {
  const idle = choices.filter(({ status }) => status === 0)
  return idle.find(({ seats }) => seats >= guests) ?? idle[0] ?? choices[0]
}

/** What is empty stays out; a time that nobody has touched goes back as it came. */
export function dispatchBody(group: Group, draft: Draft, proposed: Draft) {
  const { shuttleType, hubName, terminalOrExit } = group
  const { scheduledPickupTime: time, sendSmsToDriver, sendSmsToGuests } = draft
  const texts = {
    hubName,
    terminalOrExit,
    ...textsOf(draft, 'destinationName', 'pickupPoint', 'remarks'),
    scheduledPickupTime: time === proposed.scheduledPickupTime ? time : serverDateTime(time, '-'),
  }
  return {
    shuttleType,
    tripIds: tripIdsOf(group),
    sendSmsToDriver,
    sendSmsToGuests,
    ...(Object.fromEntries(Object.entries(texts).filter(([, text]) => text)) as Partial<typeof texts>),
  }
}
