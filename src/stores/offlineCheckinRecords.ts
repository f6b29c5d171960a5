import { watch } from 'vue'
import { durableValues, type Entry } from '@/platform/durable.ts'
import { exclusively, underWay } from '@/platform/locks.ts'
import { appVisible } from '@/platform/pages.ts'
import { onTextChanged, readText, writeText } from '@/platform/storage.ts'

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
  /** The tenant to upload it under; absent in older records, like `userId` */
  appid?: string
  /** Who scanned it */
  userId?: string
  /** "YYYY-MM-DD HH:mm:ss" in UTC */
  scannedAt: string
  status: OfflineCheckinStatus
  /** To somebody else than who scanned it: only they can tell whether the guest was meant */
  refused?: boolean
  /** The last outcome, for staff */
  message: string
  /** The window that waits for the answer: the record counts once that one is gone */
  askedBy?: string
}

export type Change = Entry<OfflineCheckinRecord>

/** The records after the changes, newest first. */
export function applyChanges(records: readonly OfflineCheckinRecord[], changes: readonly Change[]) {
  const latest = new Map(changes)
  const others = records.filter(({ localId }) => !latest.has(localId))
  const changed = [...latest.values()].filter((record) => record !== undefined)
  return [...changed, ...others].sort((a, b) => (a.localId < b.localId ? 1 : -1))
}

// ---------- One text with all records ----------

const isCheckinRecord = (value: unknown): value is OfflineCheckinRecord => {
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

/** `whole`: nothing in the text is lost when it's written anew. */
function parseQueue(text: string) {
  const value = text ? parse(text) : []
  const entries = Array.isArray(value) ? value : value === undefined ? salvage(text) : []
  const records = entries.filter(isCheckinRecord)
  return { text, records, whole: Array.isArray(value) && records.length === value.length }
}

// ---------- On the device ----------

const QUEUE = 'kzn_mobile_offline_checkin_queue'
const DAY = 86_400_000
/** With more records, writing the text takes longer than a guest likes to wait: it's done out of sight. */
const LONG = 300

/** Something removed leaves a mark for a while: after a kill, the text may still hold it. */
type Kept =
  OfflineCheckinRecord | { localId: string; removedAt: number; status?: undefined; askedBy?: undefined }

/** What both copies say together. The disk knows best, but what has arrived once stays so. */
function merge(onDisk: Kept[], inText: OfflineCheckinRecord[]) {
  const found = new Map<string, Change[1]>(inText.map((record) => [record.localId, record]))
  for (const kept of onDisk) {
    if ('removedAt' in kept) found.set(kept.localId, undefined)
    else if (found.get(kept.localId)?.status !== 'SYNCED') found.set(kept.localId, kept)
  }
  return found
}

/**
 * The records are kept twice: one by one on the disk, where they survive a killed app, and all together as one text,
 * which tells the other windows and serves alone where the disk copy can't be written.
 */
export function openRecords({ onChanged }: { onChanged: () => void }) {
  const disk = durableValues<Kept>(QUEUE)
  /** What was read or written last: a long queue isn't parsed again for every scan */
  let known = parseQueue('')
  /** Changes that the text doesn't hold yet */
  const untold = new Map<string, Change[1]>()
  /** Changes that are nowhere but in memory */
  const unsaved = new Map<string, Change[1]>()
  /** Scans whose answer this window waits for */
  const asked = new Map<string, OfflineCheckinRecord>()
  const thisWindow = `offline-checkin-${Math.random()}`
  let lives: Promise<never> | undefined
  /** Others that ask about scans */
  const watched = new Set<string>()
  let compared = false
  /** Only a "yes" of the disk counts then: on a full one, the text is taken into memory without a word. */
  let hasDisk = false

  onTextChanged((key) => key === QUEUE && onChanged())
  watch(appVisible, (visible) => visible || beforeKill(), { flush: 'sync' })

  /** Behind other apps, a phone may end this one without a word. */
  function beforeKill() {
    for (const [localId, record] of asked) untold.set(localId, record) // no disk copy, perhaps
    writeQueue()
  }

  function readQueue() {
    const text = readText(QUEUE)
    if (text !== known.text) known = parseQueue(text)
    return known.records
  }

  function writeQueue(): boolean {
    if (!untold.size) return true
    const records = applyChanges(readQueue(), [...untold])
    if (!known.whole) writeText(`${QUEUE}_bad_${Date.now()}`, known.text)
    known = { text: JSON.stringify(records), records, whole: true }
    const written = writeText(QUEUE, known.text)
    if (written) untold.clear()
    return written
  }

  /** A scan is left to the window that asks about it. Once that one is gone, another look finds what it has left. */
  function isAsked({ askedBy }: Kept, living: Set<string | undefined>) {
    if (!askedBy || askedBy === thisWindow) return !!askedBy
    if (!living.has(askedBy)) return false
    if (!watched.has(askedBy)) void exclusively(askedBy, async () => onChanged())
    watched.add(askedBy)
    return true
  }

  async function read(): Promise<OfflineCheckinRecord[]> {
    const living = await underWay()
    const onDisk = (await disk.read())?.filter((record) => !isAsked(record, living))
    hasDisk ||= onDisk !== undefined
    const inText = readQueue().filter((record) => !isAsked(record, living))
    const found = merge(onDisk ?? [], inText)
    // Only at the start: later, a difference is a change that another window is making
    if (onDisk && !compared) level(onDisk, inText, found)
    return applyChanges([], [...found, ...unsaved])
  }

  /** Both copies hold the same again. */
  function level(onDisk: Kept[], inText: OfflineCheckinRecord[], found: Map<string, Change[1]>) {
    compared = true
    const stored = new Map(onDisk.map(({ localId, status }) => [localId, status]))
    const told = new Map(inText.map(({ localId, status }) => [localId, status]))
    const isUneven = ([id, record]: Change) =>
      stored.get(id) !== record?.status || told.get(id) !== record?.status
    void write([...found].filter(isUneven))
    const faded = onDisk.filter(
      (kept) => 'removedAt' in kept && kept.removedAt < Date.now() - DAY && !told.has(kept.localId),
    )
    void disk.write(faded.map(({ localId }) => [localId, undefined]))
  }

  /** Answers whether everything is saved. What isn't goes along with the next change. */
  async function write(changes: readonly Change[]): Promise<boolean> {
    for (const [localId, record] of changes) {
      asked.delete(localId)
      unsaved.set(localId, record)
      untold.set(localId, record)
    }
    if (!unsaved.size) return true
    if (!appVisible.value) writeQueue() // an app being closed may not live to see the disk's answer
    const sent = [...unsaved]
    const removedAt = Date.now()
    const onDisk = await disk.write(
      sent.map(([localId, record]) => [localId, record ?? { localId, removedAt }]),
    )
    const later = onDisk && readQueue().length > LONG
    const told = later || writeQueue()
    if (!onDisk && (hasDisk || !told)) return false
    for (const [localId, record] of sent) if (unsaved.get(localId) === record) unsaved.delete(localId)
    return true
  }

  /** For a scan that is being asked about. To write it as a record of its own ends this, too. */
  function hold(record: OfflineCheckinRecord) {
    lives ??= exclusively(thisWindow, () => new Promise(() => {}))
    const copy = { ...record, askedBy: thisWindow }
    asked.set(copy.localId, copy)
    if (!appVisible.value) beforeKill()
    void disk.write([[copy.localId, copy]])
  }

  function drop(localId: string) {
    if (!asked.delete(localId)) return
    const isTold = untold.has(localId) || readQueue().some((record) => record.localId === localId)
    const gone = [[localId, undefined]] as const
    void (isTold ? write(gone) : disk.write(gone))
  }

  return { read, write, hold, drop }
}
