import { computed, shallowRef, type Ref } from 'vue'
import { getActivity } from '@/services/api/activities.ts'
import { textOf } from '@/services/format/record.ts'
import { optionsOf } from '@/services/request.ts'
import { normalizeAppid } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { useBackOnline } from '../useBackOnline.ts'

const PATIENCE = { retry: 0, timeout: 5000 }

/** Tenant and name of a page's own conference, whichever tenant is chosen and whatever was opened above the page. */
export function useConference(activityId: Ref<string>) {
  const auth = useAuthStore()
  const found = shallowRef({ id: '', appid: '', name: '' })
  const own = computed(() => (found.value.id === activityId.value ? found.value : undefined))

  /** Waits for the tenant alone, and only where the reply with the rights didn't name it. */
  async function identify() {
    const id = activityId.value
    if (!id || own.value?.name) return
    const appid = own.value?.appid || auth.appidOf(id)
    found.value = { id, appid, name: '' }
    const record = getActivity(id, optionsOf(appid, PATIENCE)).then(
      ({ activity, data }) => take(id, activity ?? data ?? {}),
      () => {}, // asked again when the page or the network comes back
    )
    if (!appid) await record
  }

  useBackOnline(() => own.value?.name === '', identify)

  function take(id: string, record: { appid?: unknown; name?: unknown }) {
    const appid = auth.appidOf(id) || normalizeAppid(record.appid)
    const name = textOf(record.name)
    if (id === activityId.value) found.value = { id, appid, name }
    if (id === auth.currentActivityId) auth.setCurrentActivity(id, name || undefined, appid)
  }

  return {
    identify,
    at: computed(() => own.value?.appid || auth.effectiveActivityAppid),
    name: computed(
      () => own.value?.name || (activityId.value === auth.currentActivityId ? auth.currentActivityName : ''),
    ),
  }
}
