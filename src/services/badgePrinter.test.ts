/*
 * Runs label building and printing against a fake `navigator.bluetooth`, so the text passes
 * through the real encoding, chunking and reconnecting. Each printing test queues its printers in
 * `nearby`, prints, then checks the chunks and the connection log that the fake kept. The module
 * under test holds its open connection between calls, so it is closed after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  bindBlePrinter,
  buildBadgeCpcl,
  closeBlePrinter,
  printToBlePrinter,
  unknownToPrinter,
} from './badgePrinter.ts'

/** A printer as a browser shows it. It keeps what it gets, and can fail. */
function printer(id: string) {
  const device = {
    id,
    name: 'QR-380',
    log: [] as string[],
    chunks: [] as Uint8Array[],
    failAt: [] as number[],
  }
  let writes = 0
  const read = { write: false, writeWithoutResponse: false }
  const channel = {
    uuid: 'out',
    properties: { ...read, write: true },
    writeValueWithResponse: async (bytes: Uint8Array) => {
      // Counts from 1, includes failed writes and runs on across reconnects, so `failAt` numbers
      // refer to the printer's whole life. A failed chunk isn't kept.
      if (device.failAt.includes(++writes)) throw new Error('GATT operation failed')
      device.chunks.push(bytes)
    },
  }
  const gatt = {
    connect: async () => void device.log.push('connect'),
    disconnect: () => void device.log.push('close'),
    // Two obstacles come before the usable channel: a service that refuses to list its
    // characteristics, and a characteristic that can't be written to.
    getPrimaryServices: async () => [
      { uuid: 'locked', getCharacteristics: () => Promise.reject(new Error('no')) },
      { uuid: 'print', getCharacteristics: async () => [{ uuid: 'in', properties: read }, channel] },
    ],
  }
  return Object.assign(device, { gatt })
}

/**
 * Each device request takes the first printer off this queue, so the order here is the order of
 * choosing.
 */
let nearby: ReturnType<typeof printer>[] = []
beforeEach(() => {
  vi.useFakeTimers().setTimerTickMode('nextTimerAsync') // the printer's pauses take no time
  const bluetooth = { getAvailability: async () => true, requestDevice: async () => nearby.shift() }
  Object.defineProperty(navigator, 'bluetooth', { value: bluetooth, configurable: true })
})
// Close first, while timers are still fake; a connection left open would carry over into the next
// test.
afterEach(async () => {
  await closeBlePrinter()
  vi.useRealTimers()
})

/**
 * Joins the chunks before decoding, because a two-byte GBK sign may be split between two of them.
 */
const received = ({ chunks }: ReturnType<typeof printer>) =>
  new TextDecoder('gbk').decode(new Uint8Array(chunks.flatMap((chunk) => [...chunk])))

test('tells which signs a badge will lack', () => {
  // 㛃 occurs twice but is told once, and the typed "?" isn't reported, though it looks just like a
  // replacement.
  expect(unknownToPrinter({ name: '周以㛃?', unit: '阿克苏·𠮷㛃 A1' })).toBe('㛃𠮷')
  expect(unknownToPrinter({ name: '阿依古丽•买买提\u200b', unit: 'Universität\xa0Łódź Oʻzbek Yıldız' })).toBe(
    '',
  )
})

test('letters that a printer lacks stand there without their accents', async () => {
  const device = printer('e')
  nearby = [device]
  const label = buildBadgeCpcl({
    name: '阿依古丽•买买提\u200b',
    unit: 'Universita\u0308t Éire\xa0Straße',
    roleLabel: 'Sørensen é',
  })
  await printToBlePrinter('e', label)
  // The unit is cut to 22 signs before encoding: "Universitat Eire Straß" is exactly 22, and its ß
  // then becomes "ss", which makes 23 on the label.
  expect(received(device).split('\r\n').slice(2, 5)).toEqual([
    'TEXT 4 0 0 60 阿依古丽·买买提',
    'TEXT 2 0 0 150 Universitat Eire Strass',
    'TEXT 2 0 0 210 Sorensen é  ',
  ])
})

test('a badge arrives whole, in GBK and in small chunks', async () => {
  const device = printer('a')
  nearby = [device]
  const label = buildBadgeCpcl({
    name: '林"知远\n',
    unit: '云'.repeat(30),
    roleLabel: '讲者😀',
    signNo: '12',
  })
  // 188 bytes with two for each Chinese sign and two for each CRLF: nine chunks of 20 and one of
  // 8.
  expect(await printToBlePrinter('a', label)).toEqual({
    ok: true,
    msg: '已向蓝牙打印机发送 188 字节胸卡打印指令 (GBK)',
  })
  expect(Math.max(...device.chunks.map((chunk) => chunk.length))).toBe(20)
  expect(received(device).split('\r\n')).toEqual([
    '! 0 200 200 560 1',
    'CENTER',
    'TEXT 4 0 0 60 林 知远',
    `TEXT 2 0 0 150 ${'云'.repeat(22)}`,
    'TEXT 2 0 0 210 讲者??  #12',
    'B QR 160 280 M 2 U 5',
    'MA,12',
    'ENDQR',
    'FORM',
    'PRINT',
    '',
  ])
})

test('a label without facts still names a guest', () => {
  expect(buildBadgeCpcl({}).split('\r\n').slice(2, 7)).toEqual([
    'TEXT 4 0 0 60 参会嘉宾',
    'TEXT 2 0 0 150 ',
    'TEXT 2 0 0 210 参会代表  ',
    'B QR 160 280 M 2 U 5',
    'MA,',
  ])
})

test('a broken write is repeated whole, once; then the printer is let go', async () => {
  const device = printer('b')
  // 45 bytes make chunks of 20, 20 and 5. Write 1 arrives, write 2 fails, and writes 3 to 5 repeat
  // the whole text, so the first 20 stays as a leftover.
  device.failAt = [2]
  nearby = [device]
  const text = 'x'.repeat(45)
  expect(await printToBlePrinter('b', text)).toMatchObject({ ok: true })
  expect(device.chunks.map((chunk) => chunk.length)).toEqual([20, 20, 20, 5])
  expect(device.log).toEqual(['connect', 'close', 'connect'])

  // Five writes are behind it. The sixth fails on the kept connection, the seventh right after the
  // reconnect, and there is no third attempt.
  device.failAt = [6, 7]
  expect(await printToBlePrinter('b', text)).toEqual({ ok: false, msg: '蓝牙写入分包失败' })
  expect(device.log.at(-1)).toBe('close')
})

test('another printer takes over from the one that is connected', async () => {
  const [first, second] = [printer('c'), printer('d')]
  nearby = [first, second]
  await printToBlePrinter('c', 'x')
  await printToBlePrinter('c', 'x')
  expect(first.log).toEqual(['connect'])
  bindBlePrinter({ deviceId: 'd', name: 'QR-380' })
  await printToBlePrinter('d', 'x', { keepConnected: false })
  expect([first.log.at(-1), second.log]).toEqual(['close', ['connect', 'close']])
})
