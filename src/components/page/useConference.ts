import { computed, shallowRef, type Ref } from 'vue'
import { getActivity } from '@/services/api/activities.ts'
import { textOf } from '@/services/format/record.ts'
import { getServerName, optionsOf } from '@/services/request.ts'
import { normalizeAppid } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { useBackOnline } from '../useBackOnline.ts'

const PATIENCE = { retry: 0, timeout: 5000 }

/** As records have named them, by server and conference: the rights may not, and no page waits for the same one twice */
const tenants = new Map<string, string>()

/** Tenant and name of a page's own conference, whichever tenant is chosen and whatever was opened above the page. */
export function useConference(activityId: Ref<string>) {
  const auth = useAuthStore()
  const found = shallowRef({ id: '', appid: '', name: '' })
  const own = computed(() => (found.value.id === activityId.value ? found.value : undefined))

  /** Waits for the tenant alone, and only where the reply with the rights didn't name it. */
  async function identify() {
    const id = activityId.value
    if (!id || own.value?.name) return
    const key = `${getServerName()} ${id}`
    const appid = own.value?.appid || auth.appidOf(id) || tenants.get(key) || ''
    found.value = { id, appid, name: '' }
    auth.setCurrentActivityAppid(appid, id) // the rights may not have named it
    const record = getActivity(id, optionsOf(appid, PATIENCE)).then(
      ({ activity, data }) => take(id, key, activity ?? data ?? {}),
      () => {}, // asked again when the page or the network comes back
    )
    if (!appid) await record
  }

  /** As when the page opens, the rights go first: in the tenant that is chosen, the record may be refused. */
  async function identifyAgain() {
    const id = activityId.value
    const isCurrent = id === auth.currentActivityId
    if (!own.value?.appid)
      await (isCurrent ? auth.ensureActivityEntitlement() : auth.refreshActivityEntitlement(id))
    await identify()
  }
  useBackOnline(() => own.value?.name === '', identifyAgain, { namesTenant: true })

  function take(id: string, key: string, record: { appid?: unknown; name?: unknown }) {
    const appid = auth.appidOf(id) || normalizeAppid(record.appid)
    const name = textOf(record.name)
    if (appid) tenants.set(key, appid)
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
