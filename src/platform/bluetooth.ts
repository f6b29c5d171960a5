import { bridge } from './bridge.ts'

interface BluetoothReport {
  deviceId?: string
  name?: string
  localName?: string
  /** Signal strength */
  rssi?: number
}

interface Channel {
  serviceId: string
  characteristicId: string
  writable: boolean
}

/** What a printer needs of Bluetooth Low Energy. A shell offers the same. */
export interface Bluetooth {
  /** What was heard within `ms`. Fails while Bluetooth is off or forbidden. */
  search: (ms: number) => Promise<BluetoothReport[]>
  /** `name` helps the user where the device has to be chosen once more */
  connect: (deviceId: string, timeout: number, name?: string) => Promise<void>
  channels: (deviceId: string) => Promise<Channel[]>
  write: (
    deviceId: string,
    serviceId: string,
    characteristicId: string,
    bytes: Uint8Array<ArrayBuffer>,
  ) => Promise<void>
  close: (deviceId: string) => Promise<void>
}

/** A browser lets a page use only those services of a device that it names beforehand. */
export const bluetoothFor = (services: string[]): Bluetooth => bridge.bluetooth ?? webBluetooth(services)

// ---------- Web Bluetooth, as far as we use it ----------

interface Characteristic {
  uuid: string
  properties: { write: boolean; writeWithoutResponse: boolean }
  writeValueWithResponse: (bytes: BufferSource) => Promise<void>
  writeValueWithoutResponse: (bytes: BufferSource) => Promise<void>
}
interface Device {
  id: string
  name?: string
  gatt: {
    connect: () => Promise<unknown>
    disconnect: () => void
    getPrimaryServices: () => Promise<{ uuid: string; getCharacteristics: () => Promise<Characteristic[]> }[]>
  }
}
interface WebBluetooth {
  getAvailability: () => Promise<boolean>
  requestDevice: (options: object) => Promise<Device>
}

function webBluetooth(services: string[]): Bluetooth {
  /** Chosen since the app started; a reload forgets them */
  const devices = new Map<string, Device>()
  const writers = new Map<string, Characteristic>()

  async function choose(which: object) {
    const { bluetooth } = navigator as { bluetooth?: WebBluetooth }
    if (!(await bluetooth?.getAvailability())) throw new Error('')
    return bluetooth!.requestDevice({ ...which, optionalServices: services })
  }

  return {
    async search() {
      try {
        const device = await choose({ acceptAllDevices: true })
        devices.set(device.id, device)
        return [{ deviceId: device.id, name: device.name }]
      } catch (error) {
        if (error instanceof DOMException && error.name === 'NotFoundError') return [] // the user chose none
        throw error
      }
    },

    async connect(deviceId, timeout, name) {
      const device =
        devices.get(deviceId) ?? (await choose(name ? { filters: [{ name }] } : { acceptAllDevices: true }))
      devices.set(deviceId, device) // also under the id that it had before the reload
      const late = new Promise((_, reject) => setTimeout(reject, timeout, new Error('')))
      await Promise.race([device.gatt.connect(), late])
    },

    async channels(deviceId) {
      const found: Channel[] = []
      for (const service of await devices.get(deviceId)!.gatt.getPrimaryServices())
        for (const channel of await service.getCharacteristics().catch(() => [])) {
          const { write, writeWithoutResponse } = channel.properties
          writers.set(`${deviceId} ${service.uuid} ${channel.uuid}`, channel)
          found.push({
            serviceId: service.uuid,
            characteristicId: channel.uuid,
            writable: write || writeWithoutResponse,
          })
        }
      return found
    },

    async write(deviceId, serviceId, characteristicId, bytes) {
      const channel = writers.get(`${deviceId} ${serviceId} ${characteristicId}`)!
      // An answered write tells when the printer is gone
      if (channel.properties.write) await channel.writeValueWithResponse(bytes)
      else await channel.writeValueWithoutResponse(bytes)
    },

    close: async (deviceId) => devices.get(deviceId)?.gatt.disconnect(),
  }
}
