/**
 * What a hall is made of, as a drawing lists it: a look, a size, the centre's place, a turn. Lengths in metres: x
 * across the hall, y up, z away from the stage. Turns in radians, about x, then y.
 */
export interface Part {
  shape: Shape
  look: Look
  size: readonly number[]
  position: Point
  turn: Turn
}

export type Shape = 'box' | 'pad' | 'board' | 'floor' | 'disc' | 'post' | 'ring' | 'ball'
export type Point = readonly [x: number, y: number, z: number]
type Turn = readonly [x: number, y: number]

/** Parts of one finish are drawn at once, whatever their colours. */
export type Finish =
  'paint' | 'metal' | 'glass' | 'light' | 'glow' | 'seat' | 'shadow' | 'screen' | 'sign' | Pattern
export type Pattern = 'carpet' | 'runner' | 'wall' | 'skirt' | 'vipSkirt'

interface Look {
  finish: Finish
  color?: string
  /** How often a pattern fits in */
  repeat?: readonly [across: number, up: number]
  sign?: Sign
}

/** Small writing. All signs of a hall share one texture. */
export interface Sign {
  kind: 'door' | 'table' | 'vipTable' | 'row' | 'section' | 'banner' | 'plate'
  text: string
  /** Of the border, where the theme doesn't say it */
  color?: string
}

export const paint = (color: string): Look => ({ finish: 'paint', color })
export const metal = (color: string): Look => ({ finish: 'metal', color })
/** Shines by itself */
export const light = (color: string): Look => ({ finish: 'light', color })
/** What a lamp throws on a wall or floor: soft, brightest in the middle */
export const glow = (color: string): Look => ({ finish: 'glow', color })
export const pattern = (finish: Pattern, across: number, up: number): Look => ({
  finish,
  repeat: [across, up],
})
export const sign = (kind: Sign['kind'], text = '', color?: string): Look => ({
  finish: 'sign',
  sign: { kind, text, color },
})

const part =
  <Size extends readonly number[]>(shape: Shape) =>
  (look: Look, size: Size, position: Point, turn: Turn = [0, 0]): Part => ({
    shape,
    look,
    size,
    position,
    turn,
  })

export const box = part<[width: number, height: number, depth: number]>('box')
/** Upholstery: a box with soft corners, rounder with more steps */
export const pad = part<[width: number, height: number, depth: number, corner: number, steps: number]>('pad')
/** Thin and upright, seen from the back of the hall */
export const board = part<[width: number, height: number]>('board')
/** Thin and lying, seen from above */
export const floor = part<[width: number, depth: number]>('floor')
export const disc = part<[radius: number]>('disc')
export const post = part<[top: number, bottom: number, height: number]>('post')
/** Lying */
export const ring = part<[radius: number, thickness: number]>('ring')
export const ball = part<[radius: number]>('ball')

/** What stands in many places alike. Parts whose finish is "seat" get a colour for each place. */
export interface Furniture {
  parts: Part[]
  places: { position: Point; turn?: number; hidden?: boolean }[]
}
