/*
 * Makes the glowing marks that lead a guest to a seat: rings, a beam and an arrow over a seat or
 * table, a lit carpet for a zone, and a ribbon along the way. Each mark is a mesh with an optional
 * `move`, which the caller runs in every frame with the time in ms. Movement is computed from that
 * time alone and not added up, so skipped frames do no harm. The flat marks and the beam write no
 * depth; their renderOrder decides what covers what: zone and beam 3, ribbon 4, rings 5.
 */
import {
  AdditiveBlending,
  BufferGeometry,
  CanvasTexture,
  CatmullRomCurve3,
  ConeGeometry,
  CylinderGeometry,
  DoubleSide,
  Float32BufferAttribute,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PlaneGeometry,
  RepeatWrapping,
  RingGeometry,
  SRGBColorSpace,
  TubeGeometry,
  Vector3,
  type MeshBasicMaterialParameters,
} from 'three'
import { painted, withStops } from './canvas.ts'
import { spanOf, type FreeSeatArea } from './guidePlan.ts'
import type { Point } from './parts.ts'

/** Something that shines over the hall, and how it moves; `now` in ms. */
interface Mark {
  mesh: Mesh
  move?: (now: number) => void
}

/**
 * `look` is spread last, so a caller can override the defaults. Both sides are drawn because the
 * camera may see a mark from below or from inside the beam.
 */
const unlit = (look: MeshBasicMaterialParameters) =>
  new MeshBasicMaterial({ transparent: true, side: DoubleSide, depthWrite: false, ...look })

function textureOf(canvas: HTMLCanvasElement) {
  const texture = new CanvasTexture(canvas)
  texture.colorSpace = SRGBColorSpace
  // Repeats along the way only; that is the direction in which markWay shifts the chevrons.
  texture.wrapS = RepeatWrapping
  return texture
}

// ---------- Over the seat ----------

export function markArea(area: FreeSeatArea, isWarm: boolean): Mark[] {
  if (area.mode === 'ZONE_FREE') return markZone(area, isWarm)
  const [x, y, z] = area.center
  const { radius } = area
  if (area.mode === 'TABLE_FREE')
    return [
      ring([x, 0.036, z], radius + 0.56, radius + 0.8, '#F5B82E', (wave) => 1 + 0.08 * Math.sin(wave)),
      ring([x, 0.04, z], radius + 0.3, radius + 0.46, '#FEF08A', (wave) => 1 + 0.05 * Math.cos(wave)),
      beam([x, 2.08, z], 0.46 * radius, 1.15 * radius, 4.1, isWarm ? 0.38 : 0.54),
      arrow([x, 2.02, z], 0.2, 0.38),
    ]
  return [
    ring([x, y + 0.032, z], 0.46, 0.62, '#F5B82E', (wave) => 1 + 0.2 * Math.sin(wave)),
    ring([x, y + 0.036, z], 0.32, 0.42, '#FEF08A', (wave) => 1 + 0.12 * Math.cos(wave)),
    beam([x, y + 1.88, z], 0.18, 0.78, 3.5, isWarm ? 0.45 : 0.62),
    arrow([x, y + 1.52, z], 0.14, 0.28),
  ]
}

function ring(
  position: Point,
  inner: number,
  outer: number,
  color: string,
  size: (wave: number) => number,
): Mark {
  const material = unlit({ color, opacity: 0.9 })
  // The geometry itself is laid flat, so y stays the upright axis of the mesh and `move` can scale
  // x and z alone.
  const mesh = new Mesh(new RingGeometry(inner, outer, 48).rotateX(-Math.PI / 2), material)
  mesh.position.set(...position)
  mesh.renderOrder = 5
  return {
    mesh,
    move(now) {
      const wave = 0.0042 * now
      mesh.scale.set(size(wave), 1, size(wave))
      // Runs between 0.5 and 0.88. The size takes about 1.5 s for a full wave, the brightness half
      // of that, as the sine's sign is dropped.
      material.opacity = 0.5 + 0.38 * Math.abs(Math.sin(wave))
    },
  }
}

const paintBeam = () =>
  painted(64, 256, (brush) => {
    // Nearly clear at both ends, so the beam has no hard rim at the top or on the floor.
    brush.fillStyle = withStops(brush.createLinearGradient(0, 0, 0, 256), [
      [0, 'rgba(255, 224, 130, 0)'],
      [0.25, 'rgba(255, 214, 102, 0.08)'],
      [0.72, 'rgba(251, 191, 36, 0.15)'],
      [1, 'rgba(251, 191, 36, 0.01)'],
    ])
    brush.fillRect(0, 0, 64, 256)
  })

function beam(position: Point, top: number, bottom: number, height: number, opacity: number): Mark {
  const look = unlit({ map: textureOf(paintBeam()), blending: AdditiveBlending, opacity })
  // The last argument leaves out the lids, which would show as bright discs.
  const mesh = new Mesh(new CylinderGeometry(top, bottom, height, 28, 1, true), look)
  mesh.position.set(...position)
  mesh.renderOrder = 3
  return { mesh }
}

/** Points down, turns and floats. */
function arrow([x, y, z]: Point, radius: number, height: number): Mark {
  const gold = new MeshLambertMaterial({ color: '#FDE047', emissive: '#F59E0B', emissiveIntensity: 0.65 })
  // Four sides make a pyramid. Its tip is turned down in the geometry, which leaves the mesh's own
  // rotation free for spinning.
  const mesh = new Mesh(new ConeGeometry(radius, height, 4).rotateX(Math.PI), gold)
  return {
    mesh,
    move(now) {
      // Sets the whole position, not just the height: until the first `move` the arrow sits at the
      // origin.
      mesh.position.set(x, y + 0.08 * Math.sin(0.0038 * now), z)
      mesh.rotation.y = 0.0016 * now
    },
  }
}

/** A carpet of light with a border, lying on the zone's slope. */
function markZone(area: FreeSeatArea, isWarm: boolean): Mark[] {
  const { min, max, center } = area
  const [x, y, z] = center
  const span = spanOf(area)
  // Angle at which the zone rises to the back: 1 m over a depth of 4 m gives atan(1 / 4), about
  // 0.245. The least depth of 0.5 keeps a zone of a single row from standing upright through tiny
  // differences in height.
  const slope = Math.atan2(max[1] - min[1], Math.max(0.5, max[2] - min[2]))
  const pulse = (now: number) => 0.55 + 0.4 * Math.abs(Math.sin(0.0036 * now))

  const lying = (
    width: number,
    depth: number,
    color: string,
    position: Point,
    strength: (pulse: number) => number,
  ) => {
    const material = unlit({ color })
    // A plane is made upright; -90° lays it face up, and the further -slope lifts its rear edge.
    const mesh = new Mesh(new PlaneGeometry(width, depth).rotateX(-Math.PI / 2 - slope), material)
    mesh.position.set(...position)
    mesh.renderOrder = 3
    // Every piece has its own material, since its opacity changes on its own. `pulse` runs from
    // 0.55 to 0.95, so a bar uses it as it is, while the warm ground stays between 0.164 and
    // 0.196.
    return { mesh, move: (now: number) => void (material.opacity = strength(pulse(now))) }
  }
  const bar = (width: number, depth: number, position: Point) =>
    lying(width, depth, '#FDE047', position, (pulse) => pulse)
  const ground = isWarm ? 0.12 : 0.14
  return [
    lying(span.x, span.z, '#F5B82E', [x, y + 0.045, z], (pulse) => ground + 0.08 * pulse),
    bar(span.x, 0.11, [x, min[1] + 0.06, min[2] - 0.56]),
    bar(span.x, 0.11, [x, max[1] + 0.06, max[2] + 0.56]),
    bar(0.11, span.z, [min[0] - 0.56, y + 0.06, z]),
    bar(0.11, span.z, [max[0] + 0.56, y + 0.06, z]),
    arrow([x, max[1] + 1.92, z], 0.24, 0.44),
  ]
}

// ---------- On the floor ----------

export const curveOf = (points: Point[]) =>
  new CatmullRomCurve3(
    points.map((point) => new Vector3(...point)),
    false,
    'centripetal',
  )

const CHEVRONS = 1.35 // metres that the pattern covers

function paintChevrons(isWarm: boolean) {
  const stops: [number, string][] = isWarm
    ? [
        [0, 'rgba(180, 83, 9, 0)'],
        [0.18, 'rgba(217, 119, 6, 0.55)'],
        [0.5, 'rgba(245, 158, 11, 0.78)'],
        [0.82, 'rgba(217, 119, 6, 0.55)'],
        [1, 'rgba(180, 83, 9, 0)'],
      ]
    : [
        [0, 'rgba(245, 184, 46, 0)'],
        [0.2, 'rgba(245, 184, 46, 0.25)'],
        [0.5, 'rgba(254, 240, 138, 0.42)'],
        [0.8, 'rgba(245, 184, 46, 0.25)'],
        [1, 'rgba(245, 184, 46, 0)'],
      ]
  return painted(256, 128, (brush) => {
    // Runs across the ribbon, so both long edges fade out.
    brush.fillStyle = withStops(brush.createLinearGradient(0, 0, 0, 128), stops)
    brush.fillRect(0, 0, 256, 128)
    brush.lineCap = brush.lineJoin = 'round'
    // The order matters: the broad coloured stroke comes first and is left as an outline around
    // the white one.
    for (const [color, width, reach] of [
      [isWarm ? '#78350f' : '#f59e0b', 16, 38],
      ['#ffffff', 6, 34],
    ] as const) {
      brush.strokeStyle = color
      brush.lineWidth = width
      // Half a canvas apart, so the spacing holds across the seam: the next one after 176 is 48 +
      // 256 = 304. Even with the stroke's width they stay inside the canvas, and no chevron is
      // cut.
      for (const x of [48, 176]) {
        brush.beginPath()
        brush.moveTo(x - 26, 64 - reach)
        brush.lineTo(x + 21, 64)
        brush.lineTo(x - 26, 64 + reach)
        brush.stroke()
      }
    }
  })
}

/** A ribbon whose chevrons flow to the seat, and a glowing line in its middle. */
export function markWay(points: Point[], isWarm: boolean): Mark[] {
  const curve = curveOf(points)
  const map = textureOf(paintChevrons(isWarm))
  // In the warm theme the key is left out below, which keeps three.js's normal blending.
  const blending = isWarm ? undefined : AdditiveBlending
  const ribbon = new Mesh(
    ribbonAlong(curve, 0.44),
    unlit({ map, opacity: 0.95, ...(blending && { blending }) }),
  )
  ribbon.renderOrder = 4
  const line = new Mesh(new TubeGeometry(curve, 56, 0.032, 6), unlit({ color: '#F59E0B', opacity: 0.72 }))
  // A falling offset moves the pattern towards the end of the way, by 1.45 repeats or nearly 2 m a
  // second. A whole repeat looks the same, so the remainder by 1 causes no jump and keeps the
  // number small.
  return [{ mesh: ribbon, move: (now) => void (map.offset.x = (-0.00145 * now) % 1) }, { mesh: line }]
}

function ribbonAlong(curve: CatmullRomCurve3, width: number) {
  const STEPS = 72
  // 72 steps give 73 places, each with a left and a right vertex.
  const places = curve.getPoints(STEPS)
  const [positions, uvs, faces]: [number[], number[], number[]] = [[], [], []]
  let length = 0
  places.forEach((place, n) => {
    // The two ends have one neighbour and use themselves for the other, so the first place adds 0
    // to the length.
    const [before, after] = [places[n - 1] ?? place, places[n + 1] ?? place]
    length += place.distanceTo(before)
    // Without its height the direction is level, so the ribbon doesn't tilt sideways on a slope.
    const ahead = after.clone().sub(before).setY(0)
    // Neighbours at the same spot, or right above each other, give no direction; the ribbon would
    // shrink to no width there.
    if (ahead.lengthSq() < 0.00001) ahead.set(0, 0, -1)
    // `cross` overwrites `ahead`, which isn't needed any more. Walking towards -z, the side points
    // to +x, so the left edge comes first.
    const side = ahead.cross(new Vector3(0, 1, 0)).setLength(width / 2)
    for (const [across, edge] of [place.clone().sub(side), place.clone().add(side)].entries()) {
      positions.push(...edge.toArray())
      // Uses metres walked and not the index, so chevrons keep their length where places lie
      // closer together.
      uvs.push(length / CHEVRONS, across)
    }
    const corner = 2 * n
    // Two triangles join this pair of vertices to the next: 0, 1, 2 and 2, 1, 3 for the first. The
    // last place has no next pair.
    if (n < STEPS) faces.push(corner, corner + 1, corner + 2, corner + 2, corner + 1, corner + 3)
  })
  // There are no normals, which the unlit material doesn't need; a lit one would.
  return new BufferGeometry()
    .setAttribute('position', new Float32BufferAttribute(positions, 3))
    .setAttribute('uv', new Float32BufferAttribute(uvs, 2))
    .setIndex(faces)
}
