/*
 * Puts a hall together as a three.js scene and looks after it until it is cleared. `buildScene`
 * has the parts listed first, then makes the finishes, and only then the meshes that need them. A
 * banner loads in the background and is painted into the screen's canvas when it comes. `recolor`
 * changes the chairs in place, without a new scene, and `clear` ends it all.
 */
import {
  Color,
  DirectionalLight,
  FogExp2,
  HemisphereLight,
  ImageLoader,
  Mesh,
  Scene,
  type InstancedMesh,
  type MeshBasicMaterial,
} from 'three'
import { assemble, furnish } from './assemble.ts'
import type { HallBounds } from './bounds.ts'
import { drawChairs, drawNamePlates } from './drawChairs.ts'
import { drawHall } from './drawHall.ts'
import { makeFinishes } from './finishes.ts'
import type { Hall } from './hall.ts'
import { showPicture } from './stageScreen.ts'
import { SEAT_THEME_PRESETS, type SeatTheme } from './theme.ts'

/** A lit hall. `chairs` takes a colour for each seat; `redraw` is called when a picture has arrived later. */
export function buildScene(hall: Hall, room: HallBounds, redraw: () => void) {
  const theme = SEAT_THEME_PRESETS[hall.themePreset]
  const { parts, furniture } = drawHall(hall, room)
  // Signs are gathered before the finishes are made, because they share one texture that has to
  // know them all. Parts without a sign drop out through the empty list.
  const signs = [parts, ...furniture.map((piece) => piece.parts)]
    .flat()
    .flatMap(({ look }) => look.sign ?? [])
  const finishes = makeFinishes(hall, signs)
  const chairs = furnish(drawChairs(hall.seats, theme), finishes)
  const others = [...furniture, drawNamePlates(hall.seats, theme)].flatMap((piece) =>
    furnish(piece, finishes),
  )

  const scene = new Scene()
  scene.background = new Color(theme.bgHex)
  // Up to 28 m the theme's fog holds in full. Beyond that it thins with size, so the far end stays
  // as visible: a hall of 56 m gets half the density.
  scene.fog = new FogExp2(theme.bgHex, theme.fogDensity * Math.min(1, 28 / Math.max(room.width, room.length)))
  scene.add(...assemble(parts, finishes), ...chairs, ...others, ...lights(theme))
  if (hall.banner) void showBanner(hall.banner, finishes.material('screen') as MeshBasicMaterial, redraw)
  return { scene, chairs: chairs.find(({ name }) => name === 'seat')! }
}

export type BuiltScene = ReturnType<typeof buildScene>

function lights(theme: SeatTheme) {
  const main = new DirectionalLight(theme.dirMainColor, theme.dirMainIntensity)
  const fill = new DirectionalLight(theme.dirFillColor, theme.dirFillIntensity)
  // Seen from the stage, chairs have their colours too
  const front = new DirectionalLight('#ffffff', theme.dirFrontIntensity)
  // A directional light aims at the origin by default, so these places only set its direction.
  main.position.set(9, 12, 18)
  fill.position.set(-14, 14, -8)
  front.position.set(3, 4, -18)
  return [new HemisphereLight(theme.hemiSky, theme.hemiGround, theme.hemiIntensity), main, fill, front]
}

/** The names stay on the screen when the picture doesn't come. */
async function showBanner(url: string, { map }: MeshBasicMaterial, redraw: () => void) {
  // A failed download becomes undefined here, so that it neither rejects nor touches the screen.
  const picture = await new ImageLoader().loadAsync(url).catch(() => undefined)
  if (!picture) return
  showPicture(map!.image as HTMLCanvasElement, picture)
  // The canvas is the same object as before; without this flag three.js would not upload its new
  // content.
  map!.needsUpdate = true
  redraw()
}

export function recolor(chairs: InstancedMesh, colors: string[]) {
  // One `Color` per text spares parsing it for each seat. Sharing works because `setColorAt`
  // copies the values.
  const known = new Map<string, Color>()
  colors.forEach((text, index) => {
    let color = known.get(text)
    if (!color) known.set(text, (color = new Color(text)))
    chairs.setColorAt(index, color)
  })
  // `instanceColor` exists once a colour has been set, so the first call needs a list that isn't
  // empty.
  chairs.instanceColor!.needsUpdate = true
}

/** Frees what the graphics chip holds for it. */
export function clear(scene: Scene) {
  // Instanced meshes count as `Mesh` too, and they alone have a `dispose` of their own, for their
  // instance data. The map is freed separately because a material doesn't free its textures.
  scene.traverse((object) => {
    if (!(object instanceof Mesh)) return
    object.geometry.dispose()
    object.material.map?.dispose()
    object.material.dispose()
    object.dispose?.()
  })
}
