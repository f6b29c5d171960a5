/*
 * Supplies the timeline's entries from logs that come with the dossier or are requested
 * separately. A watcher on the record decides whether its logs will do, and `isOld` remembers
 * whether a request is still due. `refresh` sends it only while the list is unfolded. Business and
 * payment logs may fail independently, so one half can be shown while `missing` names the other.
 */
import { computed, reactive, ref, toRef, watch } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import { listBizOperationLogsByBiz, type LogReply } from '@/services/api/logs.ts'
import { listPayLogsByOrderSn } from '@/services/api/payLogs.ts'
import { rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { buildDossierTimeline } from './timeline.ts'
import type { DossierState } from './useDossier.ts'

interface Logs {
  /** undefined: they couldn't be loaded yet */
  biz?: Row[]
  pay?: Row[]
}

const rowsIn = ({ list, data, result }: LogReply = {}) => rowsOf(list ?? data ?? result)

/** What was done with the order. Some dossiers come with their logs; the others' are asked for once somebody looks. */
export function useTimeline({ page, record }: DossierState) {
  const open = ref(false)
  const isOld = ref(true)

  const logs = useLoad(async (): Promise<Logs> => {
    const { orderId: bizId, order } = record.value!
    const orderSn = order.orderSn || textOf(page.query.orderSn)
    const { activityId, at } = page
    // Taken before the requests, so that a half that fails now can keep the rows it had.
    const held: Logs = { ...logs.value }
    const [biz, pay] = await Promise.allSettled([
      bizId ? listBizOperationLogsByBiz({ bizType: 'APPLY', bizId, activityId, limit: 20 }, at) : undefined,
      orderSn ? listPayLogsByOrderSn({ orderSn }, at) : undefined,
    ])
    // A request skipped for want of an id settles as fulfilled, so this throws only when both were
    // sent and both failed.
    if (biz.status === 'rejected' && pay.status === 'rejected') throw biz.reason
    // One failed half leaves the logs old, and the next unfolding or record change asks again.
    isOld.value = [biz, pay].some(({ status }) => status === 'rejected')
    return {
      biz: biz.status === 'fulfilled' ? rowsIn(biz.value) : held.biz,
      pay: pay.status === 'fulfilled' ? rowsIn(pay.value) : held.pay,
    }
  })

  const refresh = () => open.value && isOld.value && void logs.reload({ quiet: true })
  watch(
    toRef(record, 'value'),
    (now) => {
      const { biz = [], pay = [] } = now?.logs ?? {}
      // One row of either kind is enough: 3 business logs and no payments are taken as they are,
      // without a request.
      isOld.value = !biz.length && !pay.length
      if (!isOld.value) logs.value = { biz, pay }
      refresh()
    },
    { immediate: true },
  )
  watch(open, refresh)

  return reactive({
    open,
    logs,
    entries: computed(() => {
      const { biz = [], pay = [] } = logs.value ?? {}
      return buildDossierTimeline(biz, pay)
    }),
    missing: computed(() => {
      // An undefined half is one that couldn't be loaded; an empty list counts as loaded. Both
      // can't be missing after a load, which throws in that case.
      const { biz, pay } = logs.value ?? {}
      return logs.value && (biz ? (pay ? '' : '支付流水') : '业务操作')
    }),
  })
}
