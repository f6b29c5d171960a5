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
