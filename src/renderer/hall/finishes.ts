import {
  CanvasTexture,
  MeshBasicMaterial,
  MeshStandardMaterial,
  RepeatWrapping,
  SRGBColorSpace,
  type Material,
  type Texture,
} from 'three'
import type { Hall } from './hall.ts'
import type { Finish, Pattern, Sign } from './parts.ts'
import { paintPatterns, paintShadow } from './patterns.ts'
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

  const solid = (roughness: number, metalness: number) =>
    new MeshStandardMaterial({ vertexColors: true, roughness, metalness })
  const unlit = (canvas: HTMLCanvasElement) =>
    new MeshBasicMaterial({ map: textureOf(canvas), toneMapped: false })
  const patterned = (pattern: Pattern, roughness: number) => () => {
    const map = textureOf(paintPatterns[pattern](theme, hall.carpetColor))
    map.wrapS = map.wrapT = RepeatWrapping
    return new MeshStandardMaterial({ map, roughness, metalness: 0.06 })
  }

  const make: Record<Finish, () => Material> = {
    paint: () => solid(0.6, 0.08),
    metal: () => solid(0.3, 0.75),
    seat: () => solid(isWarm ? 0.56 : 0.48, 0.08),
    glass: () => Object.assign(solid(0.12, 0.25), { transparent: true, opacity: 0.55 }),
    light: () => new MeshBasicMaterial({ vertexColors: true }),
    shadow: () =>
      Object.assign(unlit(paintShadow()), {
        transparent: true,
        opacity: isWarm ? 0.45 : 0.68,
        depthWrite: false,
      }),
    screen: () => unlit(paintScreen(hall, theme)),
    sign: () => Object.assign(unlit(canvas), { transparent: true, alphaTest: 0.1 }),
    carpet: patterned('carpet', isWarm ? 0.88 : 0.82),
    runner: patterned('runner', 0.78),
    wall: patterned('wall', 0.76),
    skirt: patterned('skirt', 0.72),
    vipSkirt: patterned('vipSkirt', 0.72),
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
