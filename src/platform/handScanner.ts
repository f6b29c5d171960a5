import { bridge } from './bridge.ts'

/**
 * Hand scanners announce a read as an Android broadcast, or type it like a keyboard, fast, and press enter.
 * The newest receiver gets the code. Without one, what is scanned into a field stays there; anywhere else it does
 * nothing, rather than press the button that has the focus.
 */
type Receiver = (code: string) => void
const receivers: Receiver[] = []

const PAUSE = 300 // ms without a key: a new text begins
const FAST = 50 // ms a key, on average; quick typists need twice as long
const SHORTEST = 3

/** Answers with the function that ends it. */
export function registerPdaScanReceiver(receiver: Receiver) {
  if (!receivers.length) endBroadcasts = bridge.listenToBroadcasts?.(broadcastActions, onBroadcast)
  receivers.push(receiver)
  return () => {
    const index = receivers.indexOf(receiver)
    if (index < 0) return
    receivers.splice(index, 1)
    if (!receivers.length) endBroadcasts?.()
  }
}

const deliver = (text: string) => {
  const code = text.trim()
  if (code) receivers.at(-1)?.(code)
}

// ---------- Broadcasts ----------

let endBroadcasts: (() => void) | undefined

const broadcastActions = [
  'android.intent.ACTION_DECODE_DATA',
  'nlscan.action.SCANNER_RESULT',
  'com.android.server.scannerservice.broadcast',
  'com.honeywell.scan.broadcast',
]
const extraNames = ['barcode_string', 'SCAN_BARCODE1', 'scannerdata', 'data']

const onBroadcast = (extras: Record<string, string | undefined>) =>
  deliver(extraNames.map((name) => extras[name]).find(Boolean) ?? '')

// ---------- Keys ----------

type Field = HTMLInputElement | HTMLTextAreaElement
const fieldOf = (target: EventTarget | null): Field | undefined => {
  const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
  return isField && !['checkbox', 'radio'].includes(target.type) ? target : undefined
}

let typed = ''
let since = 0
/** The newest key that may be part of a code */
let last = { key: '', time: 0 }
/** Fields as they were before the code: while one is read, the focus may move as a sheet opens or closes */
const before = new Map<Field, string>()

function onKey(event: KeyboardEvent) {
  const { key, timeStamp: time, target } = event
  const isOfCode = key.length === 1 || key === 'Tab' || key === 'Enter'
  if (!isOfCode || event.repeat) return
  const pause = time - last.time
  const behind = pause < FAST ? last.key : ''
  last = { key, time }
  if ((target as HTMLElement).isContentEditable) return // a text with pictures and colours is written there
  if (key === 'Enter') return onEnter(event, behind)
  if (key === 'Tab' || event.isComposing || event.ctrlKey || event.metaKey) return
  if (pause > PAUSE) typed = ''
  if (!typed) {
    since = time
    before.clear()
  }
  typed += key
  const field = fieldOf(target)
  if (field && !before.has(field)) before.set(field, field.value)
  // A blank within a code would press the focused button
  if (key === ' ' && (typed.length > 1 || behind) && !field) event.preventDefault()
}

/** `behind`: the key right before it, as fast as only a scanner types */
function onEnter(event: KeyboardEvent, behind: string) {
  const code = typed
  typed = ''
  const scanned = code.length >= SHORTEST && event.timeStamp - since <= FAST * code.length
  const isTaken = scanned && (receivers.length > 0 || !before.size)
  // Whoever scans into a search wants it to start, but only once
  const isMeant = !behind || (behind.length === 1 && fieldOf(event.target))
  if (isMeant && !isTaken) return
  event.preventDefault()
  event.stopImmediatePropagation()
  if (!isTaken) return
  for (const [field, value] of before) {
    field.value = value
    field.dispatchEvent(new Event('input', { bubbles: true }))
  }
  deliver(code)
}

/** A code may begin with a line break or a blank, too: a key presses nothing if another follows at once. */
function onPress(event: MouseEvent) {
  const wait = last.time + FAST - event.timeStamp
  const isByKey = event.isTrusted && !event.detail && event.target === document.activeElement
  if (!isByKey || wait <= 0) return
  event.preventDefault()
  event.stopImmediatePropagation()
  const pressed = last
  setTimeout(() => pressed === last && (event.target as HTMLElement).click(), wait)
}

addEventListener('keydown', onKey, true)
addEventListener('click', onPress, true)

/**
 * For a field in which nobody writes Chinese: while a laptop's keyboard does, a scanner's Enter only ends the
 * composition. It is meant for the code all the same.
 */
export function onComposedEnter({ code, isComposing, keyCode, target }: KeyboardEvent, send: () => void) {
  if (!code.endsWith('Enter')) return // `key` may say "Process"
  if (isComposing) target!.addEventListener('compositionend', send, { once: true })
  else if (keyCode === 229) send() // Safari ends the composition before it tells of the key
}
