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
let last = 0
/** Fields as they were before the code: while one is read, the focus may move as a sheet opens or closes */
const before = new Map<Field, string>()

function onKey(event: KeyboardEvent) {
  const { key, timeStamp, target } = event
  if ((target as HTMLElement).isContentEditable) return // a text with pictures and colours is written there
  if (key === 'Enter') return onEnter(event)
  if (key.length !== 1 || event.repeat || event.isComposing || event.ctrlKey || event.metaKey) return
  if (timeStamp - last > PAUSE) typed = ''
  if (!typed) {
    since = timeStamp
    before.clear()
  }
  typed += key
  last = timeStamp
  const field = fieldOf(target)
  if (field && !before.has(field)) before.set(field, field.value)
  // A blank within a code would press the focused button
  if (key === ' ' && typed.length > 1 && !field) event.preventDefault()
}

function onEnter(event: KeyboardEvent) {
  const code = typed
  typed = ''
  const scanned = code.length >= SHORTEST && event.timeStamp - since <= FAST * code.length
  if (!scanned || (before.size && !receivers.length)) return
  event.preventDefault()
  event.stopImmediatePropagation()
  for (const [field, value] of before) {
    field.value = value
    field.dispatchEvent(new Event('input', { bubbles: true }))
  }
  deliver(code)
}

addEventListener('keydown', onKey, true)
