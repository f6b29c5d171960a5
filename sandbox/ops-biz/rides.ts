/*
 * Turns an invited guest's trips into the flat pickup and drop-off fields of a dispatcher's row.
 * The guest is matched to an expert, and the first trip of each direction fills its half. A
 * direction without a trip adds no fields, so a guest who isn't an expert yields an empty object.
 */
import { invitedAs } from '../stage-academic/experts.ts'
import { tripsOf } from '../stage-academic/expertTrips.ts'
import type { Attendee } from '../world.ts'

const states = ['待派车', '已排车待接', '已上车', '已送达']

/** How an invited guest comes and goes home, as the dispatcher knows it */
export function ridesOf(guest: Attendee) {
  const expert = invitedAs(guest)
  const trips = expert ? tripsOf(expert) : []
  // `doType` 1 is the way there, 2 the way home.
  const [arrival, departure] = [1, 2].map((direction) => trips.find(({ doType }) => doType === direction))
  // Splits "2026-11-08 14:30:00" at the space; the time is later cut to 14:30. Without a date both
  // parts are empty text, so `slice` still works.
  const [arriveDate, arriveTime = ''] = String(arrival?.inEndDate ?? '').split(' ')
  const [dropoffDepartDate, dropoffDepartTime = ''] = String(departure?.inStartDate ?? '').split(' ')
  return {
    ...(arrival && {
      isPickup: 1,
      trafficType: arrival.inType ? '高铁' : '航班',
      trafficNo: arrival.inNumber,
      pickupPlace: [arrival.inEndPlace, arrival.inEndTerminal].filter(Boolean).join(''),
      pickupRemark: arrival.remarks,
      pickupStatus: states[arrival.shuttleStatus ?? 0],
      arriveDate,
      arriveTime: arriveTime.slice(0, 5),
    }),
    ...(departure && {
      isDropoff: 1,
      dropoffTrafficType: departure.inType ? '高铁' : '航班',
      dropoffTrafficNo: departure.inNumber,
      dropoffDepartPlace: departure.inStartPlace,
      dropoffDestinationPlace: departure.inEndPlace,
      dropoffRemark: departure.remarks,
      dropoffStatus: states[departure.shuttleStatus ?? 0],
      dropoffDepartDate,
      dropoffDepartTime: dropoffDepartTime.slice(0, 5),
    }),
  }
}
