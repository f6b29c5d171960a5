import { ref } from 'vue'

/** False: surely no network. True: perhaps; only a reply tells. */
export const online = ref(navigator.onLine)
const refresh = () => (online.value = navigator.onLine)
addEventListener('online', refresh)
addEventListener('offline', refresh)
