import { watch } from 'vue'
import { durableValues, type Entry } from '@/platform/durable.ts'
import { appVisible } from '@/platform/pages.ts'
import { readText, writeText } from '@/platform/storage.ts'

/** Waiting, accepted by the server, refused by the server */
export type OfflineCheckinStatus = 'PENDING' | 'SYNCED' | 'CONFLICT'

export interface OfflineCheckinRecord {
  /** "off_", milliseconds, "_" and five characters: the order of the ids is the order of the scans */
  localId: string
  activityId: string
  scanCode: string
  /** 1 in, 2 out */
  signType: number
  placeId?: string
  /** The tenant to upload it under; absent in older records */
  appid?: string
  /** "YYYY-MM-DD HH:mm:ss" in UTC */
  scannedAt: string
  status: OfflineCheckinStatus
  /** The last outcome, for staff */
  message: string
}

/**
 * The records are kept twice: one by one on the disk, where they survive a killed app, and all together as one text,
 * which tells the other windows and serves alone where the disk copy can't be written.
 */
export const QUEUE = 'kzn_mobile_offline_checkin_queue'

/** Something removed leaves a mark for a while: after a kill, the text may still hold it. */
type Kept = OfflineCheckinRecord | { removedAt: number }
const disk = durableValues<Kept>(QUEUE)
const DAY = 86_400_000

export type Change = Entry<OfflineCheckinRecord>

/** The records after the changes, newest first. */
export function applyChanges(
  records: readonly OfflineCheckinRecord[],
  changes: ReadonlyMap<string, Change[1]>,
) {
  const others = records.filter(({ localId }) => !changes.has(localId))
  const changed = [...changes.values()].filter((record) => record !== undefined)
  return [...changed, ...others].sort((a, b) => (a.localId < b.localId ? 1 : -1))
}

// ---------- The text ----------

const isRecord = (value: unknown): value is OfflineCheckinRecord => {
  const { localId, activityId, scanCode, status } = Object(value) as OfflineCheckinRecord
  const texts = [localId, activityId, scanCode].every((text) => typeof text === 'string')
  return texts && ['PENDING', 'SYNCED', 'CONFLICT'].includes(status)
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** Records are flat, so a text that was cut off still shows where the whole ones begin and end. */
const salvage = (text: string) => (text.match(/\{(?:[^"{}]|"(?:[^"\\]|\\.)*")*\}/g) ?? []).map(parse)

/** What was read or written last: a long queue isn't parsed again for every scan. */
let known = { text: '', records: [] as OfflineCheckinRecord[], whole: true }

function readQueue() {
  const text = readText(QUEUE)
  if (text === known.text) return known.records
  const value = text ? parse(text) : []
  const entries = Array.isArray(value) ? value : value === undefined ? salvage(text) : []
  const records = entries.filter(isRecord)
  known = { text, records, whole: Array.isArray(value) && records.length === value.length }
  return records
}

/** Changes that the text doesn't hold yet */
const untold = new Map<string, Change[1]>()

function writeQueue(): boolean {
  const records = applyChanges(readQueue(), untold)
  if (!known.whole) writeText(`${QUEUE}_bad_${Date.now()}`, known.text)
  known = { text: JSON.stringify(records), records, whole: true }
  const written = writeText(QUEUE, known.text)
  if (written) untold.clear()
  return written
}

// ---------- Both ----------

/** With more records than this, writing the text takes longer than a guest likes to wait: it's done out of sight. */
const LONG = 300
watch(appVisible, (visible) => visible || !untold.size || writeQueue(), { flush: 'sync' })

/** Changes that are nowhere but in memory yet */
const unsaved = new Map<string, Change[1]>()
let compared = false

export async function readRecords(): Promise<OfflineCheckinRecord[]> {
  const kept = await disk.read()
  const onDisk = new Map(kept)
  const inText = new Map(readQueue().map((record) => [record.localId, record]))
  const found = new Map<string, Change[1]>()
  for (const localId of new Set([...onDisk.keys(), ...inText.keys()])) {
    const [stored, told] = [onDisk.get(localId), inText.get(localId)]
    if (stored && 'removedAt' in stored) found.set(localId, undefined)
    // The disk knows best, but what has arrived once stays so
    else found.set(localId, told?.status === 'SYNCED' ? told : (stored ?? told))
  }
  // Only at the start: later, a difference is a change that another window is making
  if (kept && !compared) {
    compared = true
    const uneven = [...found].filter(([localId, record]) =>
      record ? !onDisk.has(localId) || !inText.has(localId) : inText.has(localId),
    )
    const faded = kept.filter(
      ([localId, value]) =>
        'removedAt' in value && value.removedAt < Date.now() - DAY && !inText.has(localId),
    )
    void writeRecords(uneven)
    void disk.write(faded.map(([localId]) => [localId, undefined]))
  }
  return applyChanges(
    [...found.values()].filter((record) => record !== undefined),
    unsaved,
  )
}

/** Answers whether everything is saved. What isn't goes along with the next change. */
export async function writeRecords(changes: readonly Change[]): Promise<boolean> {
  for (const [localId, record] of changes) {
    unsaved.set(localId, record)
    untold.set(localId, record)
  }
  if (!unsaved.size) return true
  const sent = [...unsaved]
  const removedAt = Date.now()
  const onDisk = await disk.write(sent.map(([localId, record]) => [localId, record ?? { removedAt }]))
  const later = onDisk && readQueue().length > LONG
  if (!later && !writeQueue() && !onDisk) return false
  for (const [localId, record] of sent) if (unsaved.get(localId) === record) unsaved.delete(localId)
  return true
}
