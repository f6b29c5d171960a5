/*
 * Supplies the three.js materials for the finishes that parts name. makeFinishes paints the signs
 * at once, but keeps the other materials as functions in `make` and runs one when its finish is
 * first asked for. The result is kept in `made`, so parts with the same finish share one material,
 * and changing it changes them all.
 */
import {
  AdditiveBlending,
  CanvasTexture,
  MeshBasicMaterial,
  MeshLambertMaterial,
  MeshPhongMaterial,
  RepeatWrapping,
  SRGBColorSpace,
  type Material,
  type Texture,
} from 'three'
import type { Hall } from './hall.ts'
import type { Finish, Pattern, Sign } from './parts.ts'
import { paintGlow, paintPatterns, paintShadow } from './patterns.ts'
import { paintSigns } from './signs.ts'
import { paintScreen } from './stageScreen.ts'
import { SEAT_THEME_PRESETS } from './theme.ts'

function textureOf(canvas: HTMLCanvasElement): Texture {
  const texture = new CanvasTexture(canvas)
  texture.colorSpace = SRGBColorSpace
  texture.anisotropy = 4 // floors are seen at a flat angle
  return texture
}

/** The materials of one hall, each made when a part first asks for it. */
export function makeFinishes(hall: Hall, signs: Sign[]) {
  const theme = SEAT_THEME_PRESETS[hall.themePreset]
  const isWarm = theme.key === 'HOTEL_WARM'
  const { canvas, place } = paintSigns(signs, theme)

  // The colour comes from the vertices, so a single material serves parts of any colour.
  const solid = () => new MeshLambertMaterial({ vertexColors: true })
  const unlit = (canvas: HTMLCanvasElement) =>
    new MeshBasicMaterial({ map: textureOf(canvas), toneMapped: false })
  // Returns a function instead of a material, so the canvas isn't painted before the finish is
  // needed.
  const patterned = (pattern: Pattern) => () => {
    const map = textureOf(paintPatterns[pattern](theme, hall.carpetColor))
    // Without repeat wrapping, texture coordinates beyond 1 would smear the last pixels over the
    // rest of the surface.
    map.wrapS = map.wrapT = RepeatWrapping
    return new MeshLambertMaterial({ map })
  }

  // The Record type makes the compiler demand an entry here for every new Finish.
  const make: Record<Finish, () => Material> = {
    paint: solid,
    metal: () => new MeshPhongMaterial({ vertexColors: true, specular: '#998866', shininess: 40 }),
    seat: solid,
    glass: () => Object.assign(solid(), { transparent: true, opacity: 0.55 }),
    light: () => new MeshBasicMaterial({ vertexColors: true }),
    // Adds its light to what lies behind. It writes no depth, so it can't hide parts that are
    // drawn after it.
    glow: () =>
      Object.assign(unlit(paintGlow()), {
        vertexColors: true,
        transparent: true,
        blending: AdditiveBlending,
        depthWrite: false,
        fog: false,
      }),
    shadow: () =>
      Object.assign(unlit(paintShadow()), {
        transparent: true,
        opacity: isWarm ? 0.45 : 0.68,
        depthWrite: false,
      }),
    screen: () => unlit(paintScreen(hall, theme)),
    sign: () => Object.assign(unlit(canvas), { transparent: true, alphaTest: 0.1 }),
    carpet: patterned('carpet'),
    runner: patterned('runner'),
    wall: patterned('wall'),
    skirt: patterned('skirt'),
    vipSkirt: patterned('vipSkirt'),
  }
  const made = new Map<Finish, Material>()
  return {
    material(finish: Finish) {
      if (!made.has(finish)) made.set(finish, make[finish]())
      return made.get(finish)!
    },
    place,
  }
}

export type Finishes = ReturnType<typeof makeFinishes>
