/*
 * Keeps one payment entry open, together with the trail of entries that share its order number,
 * and can have the channel asked about it. Opening an entry loads its trail; after a sync the
 * trail is read again, the open entry is renewed from it, and `changed` lets the caller refresh
 * its own figures. Another entry may be opened while a request runs, so late replies are checked
 * against the entry they were meant for.
 */
import { computed, reactive, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { syncApplyOrderWechatPay } from '@/services/api/apply.ts'
import { syncHotelOrderWechatPay } from '@/services/api/hotelOrders.ts'
import { exactTenant } from '@/services/api/options.ts'
import { listPayLogsByOrderSn } from '@/services/api/payLogs.ts'
import { showHostToast, toastSuccess } from '@/services/feedback.ts'
import { rowsOf } from '@/services/format/record.ts'
import { forPeople } from '@/services/format/words.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { queryOf, registrationOf, renewed, toPayLog, type PayLog } from './payLog.ts'
import type { ClearingRule } from './payLogFilter.ts'

const DOSSIER = 'pkg-ops-biz/apply/detail'

/** One entry in full, with all that the channel has said of its order. */
export function usePayLogDetail(at: () => string, rule: ClearingRule, changed: () => unknown) {
  const auth = useAuthStore()
  const log = shallowRef<PayLog>()

  const trail = useLoad(
    async ({ orderSn, at }) => {
      // Without an order number nothing is requested and the trail has no rows. Otherwise the rule
      // goes along, as it does for the list.
      const { list } = orderSn ? await listPayLogsByOrderSn({ orderSn, ...rule }, at) : {}
      return rowsOf(list)
        .map(toPayLog)
        .sort((a, b) => a.createOn.localeCompare(b.createOn))
    },
    () => ({ id: log.value?.id, orderSn: log.value?.orderSn, at: at() }),
  )
  // Shows the chosen entry at once; the trail follows without being awaited.
  function open(chosen: PayLog) {
    log.value = chosen
    void trail.reload({ quiet: true })
  }
  const close = () => void (log.value = undefined)

  // The same object must still be open after the wait, or a late trail would replace an entry
  // opened meanwhile or reopen a closed one. It runs only after a reload that succeeded, hence the
  // `!` on trail.value.
  async function renew() {
    const shown = log.value
    const isKnown = shown && (await trail.reload({ quiet: true }))
    if (isKnown && log.value === shown) log.value = renewed(shown, trail.value!)
  }

  /** The channel is asked whether the money has come after all. */
  const sync = useAction(
    async (about: PayLog) => {
      // The `!` requires an entry that queryOf knows how to ask about; mayAsk tells that for the
      // open one. A query may still lack its key, and then no request is sent.
      const { kind, key } = queryOf(about)!
      if (!key) {
        showHostToast('缺少订单标识，无法发起查单')
        return false
      }
      // Any kind other than "hotel" goes to the registration service.
      const ask = kind === 'hotel' ? syncHotelOrderWechatPay : syncApplyOrderWechatPay
      const { msg } = await ask(key, exactTenant(at()))
      // Another may lie open by now, of whose payment this says nothing
      const whose = log.value?.id === about.id ? '' : `「${about.payerName || about.orderSn}」`
      // The cut to 32 characters comes after the prefix, so a long name takes room from the
      // message.
      toastSuccess((whose + (forPeople(msg) || '渠道状态同步完成')).slice(0, 32), 2200)
    },
    { failed: '渠道状态同步失败', reload: () => Promise.all([renew(), changed()]) },
  )

  // Undefined for entries without a registration and for people who may not open its dossier.
  const registration = computed(() => {
    const found = log.value && registrationOf(log.value)
    const mayOpen = found && auth.getAccessState(DOSSIER, { activityId: found.activityId }).allowed
    return mayOpen ? found : undefined
  })
  function openRegistration() {
    // The address must be built before close(): closing empties `log`, and `registration` is
    // computed from it.
    const address = addressOf(DOSSIER, registration.value)
    close()
    push(address)
  }

  return reactive({
    log,
    trail,
    open,
    close,
    sync,
    registration,
    openRegistration,
    mayAsk: computed(() => !!log.value && !!queryOf(log.value)),
  })
}
