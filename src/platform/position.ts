import { bridge } from './bridge.ts'
import { handOver, openUrl } from './runtime.ts'

/** In GCJ-02, the system of Chinese maps and of every stored position. */
export interface Position {
  longitude: number
  latitude: number
  /** Known to a shell only */
  address?: string
  name?: string
}

export async function currentPosition(): Promise<Position> {
  if (bridge.position) return bridge.position()
  const { coords } = await new Promise<GeolocationPosition>((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(resolve, reject, { enableHighAccuracy: true, timeout: 10_000 })
    setTimeout(reject, 30_000) // the browser doesn't count the time that its question stays unanswered
  }).catch((cause) => {
    throw new Error('', { cause })
  })
  return toGcj02(coords)
}

/** A point on the map. Fails where there is no map, or when none was chosen. */
export async function pickPosition(near?: Position): Promise<Position> {
  if (!bridge.pickPosition) throw new Error('')
  return bridge.pickPosition(near)
}

/** Shows a place in the phone's map app; where there is none, nothing happens. */
export function openMap(position: Position, name: string) {
  const isApple = /iPhone|iPad|Macintosh/.test(navigator.userAgent)
  const { longitude, latitude } = isApple ? position : toWgs84(position) // as "geo:" is defined
  const point = `${latitude},${longitude}`
  const label = encodeURIComponent(name)
  const link = isApple ? `maps:?ll=${point}&q=${label}` : `geo:${point}?q=${point}(${label})`
  if (bridge.openUrl) void openUrl(link)
  else handOver(link)
}

/** Off by less than two metres. */
export function toWgs84({ longitude, latitude }: Position): Position {
  const shifted = toGcj02({ longitude, latitude })
  return { longitude: 2 * longitude - shifted.longitude, latitude: 2 * latitude - shifted.latitude }
}

// Krasovsky's ellipsoid
const RADIUS = 6_378_245
const ECCENTRICITY = 0.006_693_421_622_965_943

/** GPS gives WGS-84; in China maps are shifted against it by up to 700 m. */
export function toGcj02({ longitude, latitude }: Position): Position {
  if (longitude < 72.004 || longitude > 137.8347 || latitude < 0.8293 || latitude > 55.8271)
    return { longitude, latitude }
  const x = longitude - 105
  const y = latitude - 35
  const { PI, sin, cos, sqrt, abs } = Math
  const waves = (value: number, ...sizes: [number, number][]) =>
    sizes.reduce((sum, [size, part]) => sum + (size * sin((value * PI) / part) * 2) / 3, 0)
  const short = waves(x, [20, 1 / 6], [20, 1 / 2])
  const north =
    -100 +
    2 * x +
    3 * y +
    0.2 * y * y +
    0.1 * x * y +
    0.2 * sqrt(abs(x)) +
    short +
    waves(y, [20, 1], [40, 3], [160, 12], [320, 30])
  const east =
    300 +
    x +
    2 * y +
    0.1 * x * x +
    0.1 * x * y +
    0.1 * sqrt(abs(x)) +
    short +
    waves(x, [20, 1], [40, 3], [150, 12], [300, 30])
  const angle = (latitude / 180) * PI
  const flat = 1 - ECCENTRICITY * sin(angle) ** 2
  return {
    longitude: longitude + (east * 180) / ((RADIUS / sqrt(flat)) * cos(angle) * PI),
    latitude: latitude + (north * 180) / (((RADIUS * (1 - ECCENTRICITY)) / (flat * sqrt(flat))) * PI),
  }
}
