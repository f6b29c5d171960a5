import { onScopeDispose } from 'vue'

/** What pages tell one another, and what they say with it. */
interface PageEvents {
  'apply:channels-updated': []
  'apply:order-updated': [changed?: { orderId: string; activityId: string }]
  'hotel-data-changed': []
  'microsite:tiles-changed': [activityId: string]
}

const listeners = new Set<{ name: keyof PageEvents; hear: (...said: never[]) => unknown }>()

export function sendPageEvent<Name extends keyof PageEvents>(name: Name, ...said: PageEvents[Name]) {
  for (const listener of [...listeners]) if (listener.name === name) listener.hear(...(said as never[]))
}

/** For as long as the page lives that calls it in its setup, also while others cover it. */
export function onPageEvent<Name extends keyof PageEvents>(
  name: Name,
  hear: (...said: PageEvents[Name]) => unknown,
) {
  const listener = { name, hear }
  listeners.add(listener)
  onScopeDispose(() => listeners.delete(listener))
}
