import { bridge } from './bridge.ts'

const lengths = { short: 15, long: 400 } as const

/** Nothing happens where the device can't, such as an iPhone's browser. */
export function vibrate(length: keyof typeof lengths = 'short') {
  if (bridge.vibrate) bridge.vibrate(length)
  else navigator.vibrate?.(lengths[length])
}
