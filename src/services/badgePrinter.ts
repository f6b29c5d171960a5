import { bluetoothFor } from '@/platform/bluetooth.ts'
import { encodeGbk } from '@/platform/gbk.ts'
import { readJson, readText, removeText, writeJson, writeText } from '@/platform/storage.ts'
import { toastWarning } from './feedback.ts'
import { dropInvisible } from './format/mobile.ts'
import { forPeople } from './format/words.ts'
import { printerServices } from './settings.ts'

// ---------- The label ----------

export interface BadgePrintData {
  name?: string
  unit?: string
  roleLabel?: string
  signNo?: string
  qrText?: string
}

const clean = (text = '') => text.replace(/[\r\n\xa0"]/g, ' ').trim()
/** As people read it. GBK has one middle dot, keyboards have several. */
const printed = (text = '') =>
  clean(
    dropInvisible(text)
      .normalize('NFC')
      .replace(/[•‧∙⋅・･]/g, '·'),
  )

/** A badge in CPCL, the language of portable label printers. */
export function buildBadgeCpcl({ name, unit, roleLabel, signNo, qrText }: BadgePrintData): string {
  const number = clean(signNo)
  return [
    '! 0 200 200 560 1', // 200 dots an inch, 560 dots high, one copy
    'CENTER',
    `TEXT 4 0 0 60 ${printed(name) || '参会嘉宾'}`,
    `TEXT 2 0 0 150 ${printed(unit).slice(0, 22)}`,
    `TEXT 2 0 0 210 ${printed(roleLabel) || '参会代表'}  ${number && `#${number}`}`,
    'B QR 160 280 M 2 U 5',
    `MA,${clean(qrText || signNo || name)}`,
    'ENDQR',
    'FORM',
    'PRINT',
    '',
  ].join('\r\n')
}

/** Signs of the name and unit that GBK lacks: "?" stands in their place on the badge. */
export const unknownToPrinter = ({ name = '', unit = '' }: BadgePrintData) =>
  [...new Set(printed(name + unit))].filter((sign) => sign !== '?' && encodeGbk(sign)[0] === 0x3f).join('')

// ---------- The printer that this device uses ----------

export interface BlePrinterBinding {
  deviceId: string
  name: string
  /** Signal strength when it was found */
  rssi?: number
}

const PRINTER = 'kzn_mobile_ble_printer'
const ENCODING = 'kzn_mobile_ble_encoding'

export function readBlePrinter(): BlePrinterBinding | undefined {
  const { deviceId, name, rssi } = (readJson(PRINTER) ?? {}) as Partial<BlePrinterBinding>
  return deviceId ? { deviceId, name: name || deviceId, rssi } : undefined
}

export const bindBlePrinter = (printer: BlePrinterBinding) => writeJson(PRINTER, printer)

export async function unbindBlePrinter() {
  await closeBlePrinter(readBlePrinter()?.deviceId)
  removeText(PRINTER)
}

export type BleEncoding = 'gbk' | 'utf8'

export const readBleEncoding = (): BleEncoding =>
  readText(ENCODING).trim().toLowerCase() === 'utf8' ? 'utf8' : 'gbk'
export const writeBleEncoding = (encoding: BleEncoding) => writeText(ENCODING, encoding)

// ---------- Printing ----------

const bluetooth = bluetoothFor(printerServices)

/** In the order in which they were first heard. In a browser the user chooses one, so call it in the tap. */
export async function scanBlePrinters(ms = 4000): Promise<BlePrinterBinding[]> {
  const found = new Map<string, BlePrinterBinding>()
  try {
    for (const { deviceId, name, localName, rssi } of await bluetooth.search(ms)) {
      const called = name || localName
      if (deviceId && called) found.set(deviceId, { deviceId, name: called, rssi })
    }
  } catch {
    toastWarning('请先开启手机蓝牙权限')
  }
  return [...found.values()]
}

interface BlePrinterConnection {
  deviceId: string
  serviceId: string
  characteristicId: string
}

/** Kept open between prints; whether it still stands shows with the next write. */
let current: BlePrinterConnection | undefined

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

const failWith =
  (words: string) =>
  (cause: unknown): never => {
    throw new Error(forPeople(cause instanceof Error ? cause.message : '') || words, { cause })
  }

async function connectBlePrinter(deviceId: string): Promise<BlePrinterConnection> {
  if (current && current.deviceId !== deviceId) await closeBlePrinter(current.deviceId)
  const bound = readBlePrinter()
  await bluetooth
    .connect(deviceId, 8000, bound?.deviceId === deviceId ? bound.name : undefined)
    .catch((cause) => /already connect/i.test(cause?.message) || failWith('蓝牙连接失败')(cause))
  await pause(260) // printers need a moment before they tell their services
  const channels = await bluetooth.channels(deviceId).catch(failWith('获取蓝牙服务失败'))
  const channel = channels.find(({ writable }) => writable)
  if (!channel) throw new Error('未在该蓝牙设备找到可写入的打印特征通道')
  const { serviceId, characteristicId } = channel
  return (current = { deviceId, serviceId, characteristicId })
}

const CHUNK = 20 // a default Bluetooth packet carries 20 bytes

async function writeBleChunks(
  { deviceId, serviceId, characteristicId }: BlePrinterConnection,
  bytes: Uint8Array<ArrayBuffer>,
) {
  for (let start = 0; start < bytes.length; start += CHUNK) {
    await bluetooth
      .write(deviceId, serviceId, characteristicId, bytes.slice(start, start + CHUNK))
      .catch(failWith('蓝牙写入分包失败'))
    await pause(18) // the printer's buffer is small
  }
}

interface BlePrintOptions {
  encoding?: BleEncoding
  /** The next print needn't connect */
  keepConnected?: boolean
}

/** Never fails: `msg` tells the user how it went. One print at a time. */
export async function printToBlePrinter(
  deviceId: string,
  text: string,
  { encoding = 'gbk', keepConnected = true }: BlePrintOptions = {},
): Promise<{ ok: boolean; msg: string }> {
  if (!deviceId) return { ok: false, msg: '请先扫描并绑定蓝牙胸卡打印机' }
  try {
    const bytes = encoding === 'utf8' ? new TextEncoder().encode(text) : encodeGbk(text)
    const connection = current?.deviceId === deviceId ? current : await connectBlePrinter(deviceId)
    await writeBleChunks(connection, bytes).catch(async () => {
      await closeBlePrinter(deviceId) // it was switched off or carried away since the last print
      await writeBleChunks(await connectBlePrinter(deviceId), bytes)
    })
    if (!keepConnected) await closeBlePrinter(deviceId)
    return {
      ok: true,
      msg: `已向蓝牙打印机发送 ${bytes.length} 字节胸卡打印指令 (${encoding.toUpperCase()})`,
    }
  } catch (error) {
    await closeBlePrinter(deviceId)
    return { ok: false, msg: (error as Error).message || '蓝牙打印异常' }
  }
}

/** Without an id: the connection that is kept, if any. */
export async function closeBlePrinter(deviceId = current?.deviceId) {
  if (current?.deviceId === deviceId) current = undefined
  if (deviceId) await bluetooth.close(deviceId).catch(() => {})
}
