/*
 * Gathers what a hall shows apart from its chairs: single parts in one flat list, and furniture,
 * which is a set of parts repeated at several places. Room, stage and doors are drawn in every
 * layout; the layout type then adds rows, desks or tables. Only a banquet returns furniture.
 */
import type { HallBounds } from './bounds.ts'
import { drawRowDesks, drawUDesks } from './drawDesks.ts'
import { drawDoors, drawRoom, drawStage } from './drawRoom.ts'
import { drawRows } from './drawRows.ts'
import { drawPlates, drawTableCards, drawTables } from './drawTables.ts'
import type { Hall } from './hall.ts'
import type { Furniture, Part } from './parts.ts'
import { SEAT_THEME_PRESETS } from './theme.ts'

/** Everything in a hall but its chairs. */
export function drawHall(hall: Hall, room: HallBounds): { parts: Part[]; furniture: Furniture[] } {
  const theme = SEAT_THEME_PRESETS[hall.themePreset]
  const inRows = hall.layoutType === 'THEATER' || hall.layoutType === 'CLASSROOM'
  // A U shape ends its aisle at startZ + uDepth - 0.82; undefined lets drawRoom fall back to the
  // back wall.
  const parts = [
    ...drawRoom(room, theme, hall.layoutType === 'USHAPE' ? hall.startZ + hall.uDepth - 0.82 : undefined),
    ...drawStage(room, theme),
    ...drawDoors(hall.doors, room, theme),
    ...(inRows ? drawRows(hall, theme) : []),
  ]
  if (hall.layoutType === 'CLASSROOM' || (hall.layoutType === 'THEATER' && hall.vipHasDesk))
    parts.push(...drawRowDesks(hall, theme))
  if (hall.layoutType === 'USHAPE') parts.push(...drawUDesks(hall, theme))
  if (hall.layoutType !== 'BANQUET') return { parts, furniture: [] }
  return {
    parts: [...parts, ...drawTableCards(hall.tables)],
    furniture: [...drawTables(hall.tables, theme), drawPlates(hall)],
  }
}
