/*
 * Turns lists of parts into three.js meshes, with as few draw calls as the finishes allow. Each
 * part becomes a geometry that already carries its texture place, colour, turn and position;
 * pieces of the same finish are then merged into one. What differs between parts therefore lives
 * in the vertices, and the mesh needs only the material of its finish. One way out gives plain
 * meshes for things that stand once, the other instanced meshes for furniture repeated at many
 * places.
 */
import {
  BoxGeometry,
  BufferAttribute,
  CircleGeometry,
  Color,
  CylinderGeometry,
  ExtrudeGeometry,
  Matrix4,
  InstancedMesh,
  Mesh,
  PlaneGeometry,
  Shape as Outline,
  SphereGeometry,
  TorusGeometry,
  type BufferGeometry,
} from 'three'
import { mergeGeometries, mergeVertices } from 'three/addons/utils/BufferGeometryUtils.js'
import type { Finishes } from './finishes.ts'
import type { Finish, Furniture, Part, Shape } from './parts.ts'

const QUARTER = Math.PI / 2

/**
 * A slab with rounded corners, centred on the origin. With one step it has neither bevel nor
 * curve, so its corners are cut straight and it costs few triangles.
 */
function pad(width: number, height: number, depth: number, corner: number, steps: number) {
  const [x, y] = [width / 2, height / 2]
  const outline = new Outline()
    .moveTo(corner - x, -y)
    .lineTo(x - corner, -y)
    .quadraticCurveTo(x, -y, x, corner - y)
    .lineTo(x, y - corner)
    .quadraticCurveTo(x, y, x - corner, y)
    .lineTo(corner - x, y)
    .quadraticCurveTo(-x, y, -x, y - corner)
    .lineTo(-x, corner - y)
    .quadraticCurveTo(-x, -y, corner - x, -y)
  // The negative offset takes back what the bevel adds sideways, so the outline keeps its width
  // and height.
  const bevel = { bevelThickness: 0.02, bevelSize: 0.015, bevelOffset: -0.015, bevelSegments: 1 }
  // The bevel adds 0.02 at both ends, hence the 0.04 less: a depth of 0.11 is a core of 0.07 and
  // two bevels.
  const solid = new ExtrudeGeometry(outline, {
    depth: steps > 1 ? depth - 0.04 : depth,
    curveSegments: steps,
    bevelEnabled: steps > 1,
    ...bevel,
  }).center()
  // Without normals of their own, corners share one: light runs softly over them
  solid.deleteAttribute('normal')
  // Vertices merge only where all their attributes agree, so differing texture coordinates would
  // keep the corners apart. The attribute itself must stay, because geometries merge only if they
  // have the same set.
  solid.getAttribute('uv').array.fill(0)
  const soft = mergeVertices(solid)
  soft.computeVertexNormals()
  return soft
}

const shapes: Record<Shape, (...size: number[]) => BufferGeometry> = {
  box: (width, height, depth) => new BoxGeometry(width, height, depth),
  pad: (width, height, depth, corner, steps) => pad(width!, height!, depth!, corner!, steps!),
  board: (width, height) => new PlaneGeometry(width, height),
  floor: (width, depth) => new PlaneGeometry(width, depth).rotateX(-QUARTER),
  disc: (radius) => new CircleGeometry(radius, 28).rotateX(-QUARTER),
  post: (top, bottom, height) => new CylinderGeometry(top, bottom, height, 24),
  ring: (radius, thickness) => new TorusGeometry(radius, thickness, 5, 32).rotateX(QUARTER),
  ball: (radius) => new SphereGeometry(radius, 8, 5),
}

/**
 * A sign's coordinates are squeezed into its own area: with left 0.5 and width 0.25, u runs from
 * 0.5 to 0.75. Without a sign they are stretched by the repeat, or left as they are.
 */
function geometryOf({ shape, look, size, position, turn }: Part, place: Finishes['place']): BufferGeometry {
  const geometry = shapes[shape](...size)
  const uv = geometry.getAttribute('uv')
  const area = look.sign && place(look.sign)
  const [across, up] = area ? [area.width, area.height] : (look.repeat ?? [1, 1])
  for (let n = 0; n < uv.count; n++)
    uv.setXY(n, (area?.left ?? 0) + uv.getX(n) * across, (area?.bottom ?? 0) + uv.getY(n) * up)

  // Parts without a colour get white rather than no attribute, which would stop the merging.
  const { r, g, b } = new Color(look.color ?? '#ffffff')
  const colors = new Float32Array(3 * uv.count)
  for (let n = 0; n < colors.length; n += 3) colors.set([r, g, b], n)
  geometry.setAttribute('color', new BufferAttribute(colors, 3))

  // Turns come before the move: the other way round, the part would swing about the hall's origin
  // instead of its own.
  return geometry
    .rotateX(turn[0])
    .rotateY(turn[1])
    .translate(...position)
}

function byFinish(parts: Part[], { place }: Finishes): [Finish, BufferGeometry][] {
  const found = new Map<Finish, BufferGeometry[]>()
  for (const part of parts) {
    const { finish } = part.look
    if (!found.has(finish)) found.set(finish, [])
    found.get(finish)!.push(geometryOf(part, place))
  }
  return [...found].map(([finish, pieces]) => [finish, mergeGeometries(pieces)])
}

/** One mesh for each finish. */
export const assemble = (parts: Part[], finishes: Finishes) =>
  byFinish(parts, finishes).map(([finish, geometry]) => new Mesh(geometry, finishes.material(finish)))

/** One mesh for each finish, whatever the number of places. */
export function furnish({ parts, places }: Furniture, finishes: Finishes): InstancedMesh[] {
  // One matrix serves all places, since its numbers are copied into the mesh each time.
  const matrix = new Matrix4()
  return byFinish(parts, finishes).map(([finish, geometry]) => {
    // A material serves either one mesh or many places: changing over would cost time in every frame
    const mesh = new InstancedMesh(geometry, finishes.material(finish).clone(), places.length)
    mesh.name = finish
    places.forEach(({ position, turn = 0, hidden }, index) => {
      // A hidden place shrinks to nothing but keeps its index, so instance n still belongs to
      // place n.
      if (hidden) matrix.makeScale(0, 0, 0)
      else matrix.makeRotationY(turn).setPosition(...position)
      mesh.setMatrixAt(index, matrix)
    })
    return mesh
  })
}
