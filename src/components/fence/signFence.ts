import type { Position } from '@/platform/position.ts'
import type { SignLocationConfig, SignLocationReply, SignPlaceFenceConfig } from '@/services/api/checkin.ts'
import { normalizeId } from '@/services/format/id.ts'
import { clamp, toNumberOr } from '@/services/format/number.ts'
import { flagOf, isOne } from '@/services/format/record.ts'

/** A circle in which guests may check themselves in. Coordinates are GCJ-02 texts, empty before one is set. */
export interface FenceArea {
  longitude: string
  latitude: string
  address: string
  /** Metres */
  radius: number
}

/** A venue's own circle; switched off, it follows the conference's. */
interface FencePlace extends FenceArea {
  placeId: string
  placeName: string
  overrideEnabled: number
}

export interface SignFence extends FenceArea {
  signLocationEnabled: number
  /** Venues that the form shows */
  places: FencePlace[]
  /** The circles of all others stay as they are */
  others: SignPlaceFenceConfig[]
}

export const signFenceRadiusPresets = [50, 100, 200, 300, 500, 1000, 2000]
const DEFAULT_RADIUS = 300

/** `most`: 5 km, where staff stand at the door and turn it by hand */
export const clampRadius = (metres: number, most = 5000) => clamp(metres || DEFAULT_RADIUS, 50, most)

/** A point on earth; 0, 0 is what a device without a position says. */
export function hasCentre({ longitude, latitude }: FenceArea) {
  const [x, y] = [toNumberOr(longitude, NaN), toNumberOr(latitude, NaN)]
  return Math.abs(x) <= 180 && Math.abs(y) <= 90 && (x !== 0 || y !== 0)
}

/** Its centre as maps take it; absent before one is set. */
export const pointOf = (area: FenceArea): Position | undefined =>
  hasCentre(area) ? { longitude: Number(area.longitude), latitude: Number(area.latitude) } : undefined

const toArea = (from: { longitude?: unknown; latitude?: unknown; address?: unknown }, radius: number) => ({
  longitude: String(from.longitude ?? ''),
  latitude: String(from.latitude ?? ''),
  address: String(from.address ?? ''),
  radius,
})

/** The conference's main address. */
export const toMainArea = ({ activityLocation = {} }: SignLocationReply) =>
  toArea(activityLocation ?? {}, DEFAULT_RADIUS)

/** The form shows the venues that the reply names, else `knownPlaces`. Without `knownPlaces` it shows none at all. */
export function toFence(
  reply: SignLocationReply,
  most?: number,
  knownPlaces?: { id: string; name: string }[],
): SignFence {
  const radius = clampRadius(toNumberOr(reply.signRadius, 0), most)
  const circles = reply.signPlaceConfigs ?? []
  const own = new Map(circles.map((place) => [normalizeId(place.placeId), place]))
  const shown = knownPlaces && (reply.places?.length ? reply.places : knownPlaces)
  const places = (shown ?? []).map(({ id, name }) => {
    const place = own.get(normalizeId(id)) ?? {}
    return {
      ...place,
      ...toArea(place, toNumberOr('radius' in place ? place.radius : 0, 0) || radius),
      placeId: normalizeId(id),
      placeName: name || '分会场',
      overrideEnabled: 'overrideEnabled' in place && isOne(place.overrideEnabled) ? 1 : 0,
    }
  })
  const centre = { longitude: reply.signLongitude, latitude: reply.signLatitude, address: reply.signAddress }
  const fence = {
    ...toArea(centre, radius),
    signLocationEnabled: flagOf(reply.signLocationEnabled),
    places,
    others: circles.filter((one) => !places.some(({ placeId }) => placeId === normalizeId(one.placeId))),
  }
  return hasCentre(fence) ? fence : moveTo(fence, toMainArea(reply))
}

/** The fence around another point; a point without a name keeps the name that stands there. */
export const moveTo = <Area extends FenceArea>(area: Area, point: FenceArea): Area =>
  hasCentre(point)
    ? {
        ...area,
        longitude: point.longitude,
        latitude: point.latitude,
        address: point.address || area.address,
      }
    : area

/** Why it can't be saved yet; empty when it can. `noCentre`: what is said where it has none */
export function fenceFault(fence: SignFence, noCentre: string): string {
  if (fence.signLocationEnabled && !hasCentre(fence)) return noCentre
  const lost = fence.places.find((place) => place.overrideEnabled && !hasCentre(place))
  return lost ? `请先为「${lost.placeName}」设置坐标或改为跟随全局` : ''
}

export const toLocationConfig = (activityId: string, fence: SignFence): SignLocationConfig => ({
  activityId,
  signLocationEnabled: fence.signLocationEnabled,
  signLongitude: fence.longitude,
  signLatitude: fence.latitude,
  signAddress: fence.address.trim(),
  signRadius: fence.radius,
  signPlaceConfigs: [...fence.places, ...fence.others],
})
