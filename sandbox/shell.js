// @ts-check
/**
 * Stands in for a phone's native shell, with a hand scanner and a badge printer nearby. `npm run dev` adds it at
 * "/?shell" ("/?shell=android" is an Android phone as well), browser tests inject it. In the console:
 * shell.scan('KZ-01'), shell.printed(), shell.fail('write').
 */
{
  /** @type {((extras: Record<string, string>) => void) | undefined} */
  let hearBroadcast
  /** @type {number[]} */
  const bytes = []
  /** @type {'connect' | 'write' | undefined} */
  let failing

  /** @param {typeof failing} call */
  async function answer(call) {
    if (failing !== call) return
    failing = undefined
    throw new Error('GATT Server is disconnected')
  }

  /** @type {import('../src/platform/bridge.ts').Bridge} */
  const consoleShell = {
    listenToBroadcasts(_actions, listener) {
      hearBroadcast = listener
      return () => (hearBroadcast = undefined)
    },
    bluetooth: {
      search: async () => [{ deviceId: 'DC:0D:30:11', name: 'QR-380', rssi: -48 }],
      connect: () => answer('connect'),
      channels: async () => [{ serviceId: '18f0', characteristicId: '2af1', writable: true }],
      async write(_device, _service, _characteristic, chunk) {
        await answer('write')
        if (chunk.length > 20) throw new Error('GATT operation failed') // more than a packet holds
        bytes.push(...chunk)
      },
      close: async () => {},
    },
  }
  if (new URLSearchParams(location.search).get('shell') === 'android') consoleShell.platform = 'android'

  const shell = {
    /** The hand scanner reads a code. @param {string} code */
    scan: (code) => hearBroadcast?.({ barcode_string: code }),
    /** All labels so far. @param {'gbk' | 'utf8'} encoding */
    printed: (encoding = 'gbk') => new TextDecoder(encoding).decode(new Uint8Array(bytes)),
    /** The printer's next connection or write fails, once. @param {'connect' | 'write'} call */
    fail: (call) => void (failing = call),
  }
  Object.assign(globalThis, { consoleShell, shell })
}
