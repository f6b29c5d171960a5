import { computed, onMounted, reactive, ref, watch } from 'vue'
import { isHalfWritten, topPage } from '@/platform/pages.ts'
import type { Query, RoutePath } from '@/platform/routes.ts'
import { withdrawOffers } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { ModuleCode, PermCode } from '@/stores/access/rights.ts'
import type { AccessDecision } from '@/stores/access/decision.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { currentPage, usePageVisits } from './pageContext.ts'
import { useConference } from './useConference.ts'
import { usePageConsent } from './usePageConsent.ts'

interface PageOptions {
  /** "platform" pages work across conferences and need none; "either" ones work in one, too */
  scope?: 'conference' | 'either' | 'platform'
  /** False: only the conference that its address names, not the one in use; where it names none, all of them */
  currentConference?: boolean
  /** Asks nothing of the backend by itself, so it opens before the user has agreed */
  local?: boolean
  /** The page's own condition, over what its route asks */
  access?: (decision: AccessDecision) => AccessDecision
  /** Loads the page, once it may be used */
  start?: () => unknown
  /** Each time the page comes back on top or to the front, its user still signed in; not when it opens */
  show?: () => unknown
  /** Covered, behind or closed */
  hide?: () => unknown
  /** Pull-down refresh; only pages whose route says so have it */
  pull?: () => unknown
  reachBottom?: () => unknown
}

/**
 * The road that every page takes: conference, sign-in, consent, rights, access, then its own start. `PageFrame` draws
 * what it answers. Must be called in the page's setup.
 */
export function usePage(options: PageOptions = {}) {
  const { scope = 'conference', currentConference = true, local } = options
  const page = currentPage()
  const auth = useAuthStore()

  const named = normalizeId(page.query.activityId) || (currentConference ? auth.currentActivityId : '')
  /** `scope=global` in its address: all conferences, whichever else it names */
  const isGlobal = page.query.scope?.trim().toLowerCase() === 'global'
  const activityId = ref(isGlobal ? '' : named)
  const access = ref<AccessDecision>()
  const ready = ref(false)

  const conference = useConference(activityId)
  const ofConference = computed(() => scope !== 'platform' && activityId.value !== '')
  const lacksConference = computed(() => scope === 'conference' && currentConference && !activityId.value)
  function decide() {
    const decision = auth.getAccessState(page.path, {
      scope: ofConference.value ? undefined : 'tenant',
      activityId: activityId.value,
    })
    return options.access?.(decision) ?? decision
  }

  // The decision that stands was made for another conference
  watch(activityId, () => (access.value = undefined), { flush: 'sync' })

  /** What the known rights say. Where none are known, or something is half-written, the decision that stands goes on. */
  function verdict() {
    const decision = decide()
    const isUnknown = ofConference.value && decision.reason === 'degraded_passthrough'
    const waits = isUnknown || (!decision.allowed && isHalfWritten([page]))
    return (waits && access.value) || decision
  }

  /** Also the way back in, once rights have changed. */
  async function enter() {
    if (!auth.ensureAuthenticated(activityId.value || undefined)) return
    if (lacksConference.value) return
    if (!local && !consent.isGiven()) return
    if (ofConference.value) {
      const answer = auth.ensureActivityEntitlement(activityId.value)
      // A weak network takes seconds: whoever was let in before doesn't wait for it again
      const isKnown = auth.activityEntitlementId === activityId.value && decide().allowed
      if (!isKnown) await answer
    }
    if (!decide().allowed && !auth.contextLoaded) await auth.refreshContext().catch(() => {})
    // Nothing may load before the tenant is known
    if (ofConference.value && verdict().allowed) await conference.identify()
    await judge()
  }

  function judge() {
    const decision = verdict()
    const opens = decision.allowed && !ready.value
    access.value = decision
    ready.value = decision.allowed
    if (!decision.allowed && topPage.value === page) withdrawOffers()
    return opens ? options.start?.() : undefined
  }

  /** By now the rights are known to say otherwise. */
  const isMisjudged = () =>
    access.value !== undefined && topPage.value === page && verdict().allowed !== access.value.allowed
  watch(isMisjudged, (now) => now && enter())

  const consent = usePageConsent(enter)

  onMounted(enter)
  let visited = false
  usePageVisits({
    show: async () => {
      if (!visited) return void (visited = true)
      if (consent.missing) return enter() // given on another page, perhaps
      if (!auth.ensureAuthenticated(activityId.value || undefined)) return
      // The page that lay above may have been one of another conference
      if (ofConference.value && activityId.value !== auth.currentActivityId)
        await auth.ensureActivityEntitlement(activityId.value)
      if (ready.value && ofConference.value) void conference.identify()
      if (ready.value) await options.show?.()
    },
    hide: () => void options.hide?.(),
  })

  return reactive({
    /** A page may change it before `enter()`: tenant, name and rights follow */
    activityId,
    query: page.query as Query,
    /** One-time parameters, such as a scanned code: gone after a reload. A tab that is alive may get new ones */
    handed: computed(() => page.handed),
    /** The tenant of the page's conference: every call for the conference takes it along */
    at: conference.at,
    /** The conference's own name; empty until it is known, and no page waits for it */
    name: conference.name,
    /** It works in one conference, not across them */
    ofConference,
    /** It was opened without the conference that it needs: it stays closed */
    lacksConference,
    consent,
    access,
    ready,
    enter,
    /** Any of these rights in the page's conference */
    may(...perms: PermCode[]) {
      const [module] = perms[0]!.split(':') as [ModuleCode]
      return auth.canAnyPerms(module, perms, { activityId: activityId.value })
    },
    /** Keys to other pages of the conference show only where those open */
    mayOpen: (path: RoutePath) => auth.getAccessState(path, { activityId: activityId.value }).allowed,
    pull: options.pull,
    reachBottom: options.reachBottom,
  })
}

export type PageState = ReturnType<typeof usePage>
