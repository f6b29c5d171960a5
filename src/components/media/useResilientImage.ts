import { onScopeDispose, ref, watch } from 'vue'
import { alternateOssUrl, isWebAddress, pictureAddress } from '@/services/images.ts'
import { platformOssHost } from '@/services/settings.ts'

const PAUSE = 220

/**
 * The address to load a picture from: after a failure the storage's other host, then once more past every cache.
 * `preferOrigin` begins with the older host, where a fresh file appears first. `original` takes the place of a small copy
 * that can't be had.
 */
export function useResilientImage(
  source: () => string,
  preferOrigin: () => boolean = () => false,
  original: () => string = () => '',
) {
  const address = ref('')
  const failed = ref(false)
  let wanted = ''
  let attempt = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function begin(picture: string) {
    clearTimeout(timer)
    wanted = pictureAddress(picture)
    const isOnPlatform = wanted.toLowerCase().startsWith(`https://${platformOssHost}/`)
    address.value = preferOrigin() && isOnPlatform ? alternateOssUrl(wanted) : wanted
    attempt = 0
    failed.value = false
  }
  watch([source, preferOrigin], () => begin(source()), { immediate: true })
  onScopeDispose(() => clearTimeout(timer))

  function onError() {
    const other = alternateOssUrl(address.value)
    attempt++
    if (attempt === 1 && other) {
      address.value = other
    } else if (attempt <= 2 && isWebAddress(address.value)) {
      attempt = 2
      const next = other || wanted
      const fresh = `${next}${next.includes('?') ? '&' : '?'}_r=${Date.now() % 10_000}`
      timer = setTimeout(() => (address.value = fresh), PAUSE)
    } else if (original() && wanted !== pictureAddress(original())) {
      begin(original())
    } else {
      failed.value = true
    }
  }

  return { address, failed, onError }
}
