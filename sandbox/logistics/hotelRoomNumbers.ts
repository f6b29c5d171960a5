/*
 * Adds room numbers, changes their state and deletes them. New numbers are checked against the
 * whole hotel, whatever the room type. A change of state is also written to the log of stay
 * events, and a deletion is refused as a whole while one of the rooms has a guest tonight.
 */
import { on, Refusal, stamp } from '../core.ts'
import { findRoom, newRoom, roomNumbered, rooms, sleepers, stayEvents, tonight } from './hotelRooms.ts'
import { findRoomType } from './hotels.ts'
import { idsOf } from '../keep.ts'
import { onceById } from '../settings.ts'

/** Rooms get their numbers, are locked or repaired, and go while nobody sleeps there. */
const family = '/hotel/hotelactivityroomnumber'

on(`POST ${family}/save`, ({ body: { hotelActivityRoomId, number, skipExisting } }) => {
  const type = findRoomType(hotelActivityRoomId)
  const numbers = String(number).split(',')
  // With 801 known, the list "801,802" is refused whole, or with `skipExisting` only 802 is made.
  const known = numbers.filter((one) => roomNumbered(type, one))
  if (known.length && !skipExisting) throw new Refusal(`房号 ${known.join('、')} 已存在`)
  const fresh = numbers.filter((one) => !known.includes(one))
  rooms.value.push(...fresh.map((one) => newRoom(type.id, one)))
})

on(
  `POST ${family}/status`,
  onceById(({ body: { ids, roomStatus, reason } }) => {
    // All ids are looked up before the first room changes.
    for (const room of (ids as string[]).map(findRoom)) {
      Object.assign(room, { roomStatus, statusReason: reason })
      stayEvents.value.unshift({
        id: Date.now(),
        eventType: roomStatus,
        eventTime: stamp(),
        orderId: 0,
        contact: '',
        roomNumberId: room.id,
        roomNumber: room.number,
        operatorName: 'admin',
        remarks: reason,
      })
    }
  }),
)

on(`POST ${family}/delete`, (call) => {
  const gone = idsOf(call)
  // A guest who leaves today no longer counts, nor does one who arrives tomorrow.
  const taken = gone.map(findRoom).find((room) => sleepers(room, tonight()).found.length)
  if (taken) throw new Refusal(`房号 ${taken.number} 有在住房客，不能删除`)
  rooms.value = rooms.value.filter(({ id }) => !gone.includes(String(id)))
})
