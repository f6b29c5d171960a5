/*
 * Checks the two ways in which a scanned code reaches a receiver: broadcasts through a stubbed
 * bridge, and key events whose times are set by hand. The list of receivers is shared module
 * state, so each test ends those that it registers. The table compares what stays in the targets,
 * whether the last key keeps its effect, and what was heard.
 */
import { afterEach, expect, test } from 'vitest'
import { bridge } from './bridge.ts'
import { registerPdaScanReceiver } from './handScanner.ts'

// Left in place, the stub would be called again by the next receiver that registers on an empty
// list.
afterEach(() => delete bridge.listenToBroadcasts)

test('a scanner of the device reaches the newest receiver', () => {
  let announce = (_extras: Record<string, string>) => {}
  let listening = false
  bridge.listenToBroadcasts = (_actions, listener) => {
    announce = listener
    listening = true
    return () => (listening = false)
  }
  const heard: string[] = []
  const endPage = registerPdaScanReceiver((code) => heard.push(`page ${code}`))
  const endSheet = registerPdaScanReceiver((code) => heard.push(`sheet ${code}`))
  announce({ data: 'x', barcode_string: ' A1 ' })
  // A blank is truthy, so `scannerdata` is chosen before `data`, then trimmed to nothing: no
  // receiver hears "x".
  announce({ data: 'x', scannerdata: ' ' })
  endSheet()
  // An empty extra is passed over, unlike the blank above, so `data` gets its turn.
  announce({ data: 'B2', barcode_string: '' })
  endPage()
  expect([heard, listening]).toEqual([['sheet A1', 'page B2'], false])
})

let time = 0

/** Answers whether the last key still does what it does. The focus moves from the first target on to the next. */
function type(tags: ('input' | 'button')[], text: string, pause: number) {
  const targets = tags.map((tag) => document.body.appendChild(document.createElement(tag)))
  const names: Record<string, string> = { '\n': 'Enter', '\t': 'Tab' }
  // Far more than the 300 ms that end a text, so nothing typed in the case before counts as part
  // of this one.
  time += 10_000
  const keys = [...text].map((character, n) => {
    // With two inputs, "K" goes to the first and the rest to the second, so both have to be
    // restored.
    const target = targets[n] ?? targets.at(-1)!
    const key = names[character] ?? character
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
    target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: (time += pause) }))
    // A dispatched keydown inserts nothing by itself. The character is added after the handler
    // ran, as that notes the field's value before the key.
    if (event.key.length === 1) target.value += event.key
    return event
  })
  const value = targets.map((target) => target.value).join('')
  targets.forEach((target) => target.remove())
  return { value, works: !keys.at(-1)!.defaultPrevented }
}

/**
 * At 5 ms a key, Enter comes 25 ms after the "K", within the 50 × 5 = 250 ms allowed for five
 * characters; at 120 ms a key it takes 600 ms and counts as typed.
 */
const CODE = 'KZ-05\n'
type Case = [string, ('input' | 'button')[], string, number, boolean, boolean, string]
test.each([
  ['scanned onto a button, it presses nothing', ['button'], CODE, 5, false, false, 'KZ-05'],
  ['nor does its second line break', ['button'], `${CODE}\n`, 5, true, false, 'KZ-05'],
  ['nor a code that is no text', ['button'], '\t\n', 5, true, false, ''],
  ['typed on a button, it presses', ['button'], CODE, 120, false, true, 'KZ-05'],
  ['by keyboard, a button is reached and pressed', ['button'], '\t\n', 120, true, true, ''],
  ['scanned into a field, it stays where nobody takes codes', ['input'], CODE, 5, false, true, 'KZ-05'],
  ['and searches once', ['input'], `${CODE}\n`, 5, false, false, 'KZ-05'],
  ['scanned into a field, a desk takes it', ['input'], CODE, 5, true, false, ''],
  ['scanned while a sheet closes, it stays in no field', ['input', 'input'], CODE, 5, true, false, ''],
] satisfies Case[])('%s', (_case, tags, text, pause, desk, works, value) => {
  const heard: string[] = []
  const end = desk ? registerPdaScanReceiver((code) => heard.push(code)) : () => {}
  expect(type(tags, text, pause)).toEqual({ value, works })
  expect(heard).toEqual(desk && text.startsWith(CODE) ? ['KZ-05'] : [])
  end()
})
