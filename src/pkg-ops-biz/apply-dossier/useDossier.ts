import { computed, reactive, ref, toRefs } from 'vue'
import { usePage, type PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { push } from '@/platform/pages.ts'
import { addressOf, type RoutePath } from '@/platform/routes.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf } from '@/services/format/record.ts'
import { sendPageEvent } from '@/services/pageEvents.ts'
import { useOrderRights } from '../apply-orders/useOrderRights.ts'
import type { Dossier } from './dossier.ts'
import { readDossier } from './readDossier.ts'

function useDossierRights(page: PageState) {
  const { order, refund } = toRefs(useOrderRights(page))
  return reactive({
    order,
    refund,
    invoice: computed(() => page.may('core_apply:invoice_trip', 'core_apply:order')),
    checkin: computed(() => page.may('onsite_sign:checkin')),
  })
}

/** One registration: all that is known of it, and the rights to change it. */
export function useDossier() {
  const page = usePage({
    scope: 'either', // the registration knows its conference
    start: () => known && record.reload(),
    // Meanwhile somebody of the batch may have been refunded, or a seat given
    show: () => known && record.reload({ quiet: true }),
    hide: () => void (plain.value = false),
  })
  const rights = useDossierRights(page)
  const wanted = {
    id: normalizeId(page.query.orderId) || normalizeId(page.query.id),
    orderSn: textOf(page.query.orderSn),
  }
  const known = !!wanted.id || !!wanted.orderSn
  /** The identity number is shown in full, until the page is left */
  const plain = ref(false)
  /** One write at a time */
  const busy = ref(false)

  /** A page may be opened without its conference, or by an order's number alone: the record knows both. */
  async function readAtHome(): Promise<Dossier | undefined> {
    const found = await readDossier(page, wanted)
    if (!found) return undefined
    const isHome = !found.activityId || found.activityId === page.activityId
    if (isHome && (wanted.id || !found.orderId)) return found
    wanted.id ||= found.orderId
    if (!isHome) {
      page.activityId = found.activityId
      await page.enter()
    }
    return page.ready ? readDossier(page, wanted) : undefined
  }

  /** null: there is none */
  const record = useLoad<Dossier | null>(async () => {
    const before = record.value
    const found = await readAtHome()
    const isLess =
      (before?.hasOrder && !found?.hasOrder) ||
      (before?.hasPerson && !found?.hasPerson) ||
      (before?.order.row.creditAiTask && !found?.isWhole) // only the whole dossier has what the AI warns of
    if (isLess) throw new Error('报名档案未能完整加载，请稍后重试')
    return found ?? null
  })

  /** As everything is now: decisions and edits begin with it. */
  async function fresh(): Promise<Dossier> {
    if (!(await record.reload({ quiet: true })) || !record.value)
      throw record.error ?? new Error('报名档案加载失败，请稍后重试')
    return record.value
  }

  /** Something was written, or others were faster. */
  async function changed() {
    await record.reload({ quiet: true })
    const { activityId } = page
    sendPageEvent('apply:order-updated', { orderId: wanted.id, activityId })
  }

  return reactive({
    page,
    rights,
    known,
    record,
    fresh,
    changed,
    plain,
    busy,
    go: (path: RoutePath, query = {}) => push(addressOf(path, { activityId: page.activityId, ...query })),
  })
}

export type DossierState = ReturnType<typeof useDossier>
