import { afterEach, expect, test } from 'vitest'
import { bridge } from './bridge.ts'
import { registerPdaScanReceiver } from './handScanner.ts'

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
  announce({ data: 'x', scannerdata: ' ' })
  endSheet()
  announce({ data: 'B2', barcode_string: '' })
  endPage()
  expect([heard, listening]).toEqual([['sheet A1', 'page B2'], false])
})

/** Answers whether enter still does what it does. The focus moves from the first target on to the next. */
function type(tags: ('input' | 'button')[], text: string, pause: number) {
  const targets = tags.map((tag) => document.body.appendChild(document.createElement(tag)))
  const keys = [...text, 'Enter'].map((key, n) => {
    const target = targets[n] ?? targets.at(-1)!
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
    target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: 10_000 + n * pause }))
    if (event.key.length === 1) target.value += event.key
    return event
  })
  const value = targets.map((target) => target.value).join('')
  targets.forEach((target) => target.remove())
  return { value, entered: !keys.at(-1)!.defaultPrevented }
}

type Case = [string, ('input' | 'button')[], number, boolean, boolean, string]
test.each([
  ['scanned onto a button, it presses nothing', ['button'], 5, false, false, 'KZ-05'],
  ['typed on a button, it presses', ['button'], 120, false, true, 'KZ-05'],
  ['scanned into a field, it stays where nobody takes codes', ['input'], 5, false, true, 'KZ-05'],
  ['scanned into a field, a desk takes it', ['input'], 5, true, false, ''],
  ['scanned while a sheet closes, it stays in no field', ['input', 'input'], 5, true, false, ''],
] satisfies Case[])('%s', (_case, tags, pause, desk, entered, value) => {
  const heard: string[] = []
  const end = desk ? registerPdaScanReceiver((code) => heard.push(code)) : () => {}
  expect(type(tags, 'KZ-05', pause)).toEqual({ value, entered })
  expect(heard).toEqual(desk ? ['KZ-05'] : [])
  end()
})
