/*
 * Lists the registrations of a conference and keeps figures for all of them beside the list. The
 * filter makes up the list's question and reloads it on change, while the figures come from an
 * analysis call, with the list's own total as a substitute. The combined reload renews both and
 * follows a payment sync. The export reuses the question of the list, so it is narrowed in the
 * same way.
 */
import { computed, reactive, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import type { useChannels } from '@/components/useChannels.ts'
import { useKeyword } from '@/components/useKeyword.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  batchSyncApplyOrderWechatPay,
  exportApplyOrders,
  getApplyOrderAnalysis,
  listApplyOrders,
} from '@/services/api/apply.ts'
import { showHostToast } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { formatDay } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { PAID, REFUND_ASKED, UNPAID, UNVERIFIED } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { countOf, rowsOf, type Row } from '@/services/format/record.ts'
import { toOrder, type ApplyOrder } from '../apply-orders/applyOrders.ts'
import { orderFilters, type ApplyOrderFilter } from './orderFilters.ts'

/**
 * The optional fields are missing when only the list could be counted. An undefined paid is the
 * sign for that, and the code below tests it to decide whether the analysis is still wanted.
 */
interface Figures {
  total: number
  paid?: number
  unpaid?: number
  refunding?: number
  pendingVerify?: number
  /** Yuan that came in, less what went back */
  payAmount?: number
}

function toFigures(row: Row): Figures {
  // Number lets a status sent as text match too: for code 3, an entry with status '3' is found. Of
  // several entries with one code, the first counts.
  const countIn = (list: unknown, code: number) =>
    countOf(rowsOf(list).find(({ status }) => Number(status) === code)?.count)
  return {
    total: countOf(row.totalCount),
    paid: countIn(row.statusCountList, PAID),
    unpaid: countIn(row.statusCountList, UNPAID),
    refunding: countIn(row.statusCountList, REFUND_ASKED),
    pendingVerify: countIn(row.verifyStatusCountList, UNVERIFIED),
    payAmount: toNumberOr(row.payAmount, 0),
  }
}

/** The registrations of a conference: found, counted, reconciled and exported. */
export function useOrders(page: PageState, channels: ReturnType<typeof useChannels>) {
  const { applyActivityChannelConfigId, channelId } = page.query
  // The page may be opened for one channel, under either query name; applyActivityChannelConfigId
  // wins if both are given.
  const filter = reactive({
    keyword: '',
    state: 'all' as ApplyOrderFilter,
    channelId: normalizeId(applyActivityChannelConfigId) || normalizeId(channelId),
  })
  const list = usePagedList({
    // Empty fields go out as undefined. The total below relies on this: it takes a question
    // without a truthy value for an unfiltered one.
    question: () => ({
      keyword: filter.keyword || undefined,
      applyActivityChannelConfigId: filter.channelId || undefined,
      ...orderFilters.find(({ value }) => value === filter.state)!.asks,
    }),
    load: pagesOf(page, listApplyOrders, toOrder),
    key: ({ id }: ApplyOrder) => id,
  })
  watch(filter, () => list.reload())
  // A channel taken from the page's query may not belong to this conference. Clearing it changes
  // the filter, and that reloads the list without it.
  watch(
    () => channels.load.value,
    (known) => {
      if (known && !known.some(({ id }) => id === filter.channelId)) filter.channelId = ''
    },
  )

  const figures = useLoad(async (): Promise<Figures> => {
    const { activityId } = page
    // With full figures at hand the error is thrown on. Without them it is swallowed, reply is
    // undefined, and the count of the list is fetched below.
    const reply = await getApplyOrderAnalysis(activityId, page.at).catch((error: unknown) => {
      if (figures.value?.paid !== undefined) throw error // they stay, marked as old
    })
    const row = reply?.analysis ?? reply?.data
    if (row?.totalCount != null) return toFigures(row)
    // The list counts too, though it knows nothing of money
    const counted = await listApplyOrders({ activityId, page: 1, limit: 1 }, page.at)
    // Whatever was known before is kept and just the total replaced, so on a first load the other
    // fields stay undefined.
    return { ...figures.value, total: countOf(counted.page?.totalCount) }
  })

  // Whoever loads the list again after a failure wants the figures too
  watch(
    () => list.loadedAt,
    () => figures.value?.paid === undefined && !figures.reloading && figures.reload({ quiet: true }),
  )

  // The figures are always renewed quietly; how applies to the list alone.
  const reload = (how?: { quiet: boolean }) =>
    Promise.all([figures.reload({ quiet: true }), list.reload(how)])

  const sync = useAction(
    async () => {
      const { activityId, at } = page
      const { totalCount, successCount } = await batchSyncApplyOrderWechatPay({ activityId }, at)
      const done = countOf(successCount)
      // With 9 orders found and 7 settled the text says 7 of 9; with none found it says that
      // nothing was waiting. The success tone needs at least one settled order.
      const text = countOf(totalCount)
        ? `同步完成：成功 ${done} / 共 ${countOf(totalCount)}`
        : '暂无待同步的微信支付订单'
      showHostToast(text, { tone: done ? 'success' : 'info', duration: 2200 })
    },
    { failed: '同步支付失败', reload },
  )

  /** What the list shows, in a spreadsheet */
  function download() {
    const { activityId, name, at } = page
    // Takes out characters that file systems such as that of Windows refuse in names, then cuts to
    // 18: 'A/B:C' becomes 'ABC'.
    const title = (name || '会议').replace(/[\\/:*?"<>|]/g, '').slice(0, 18)
    const url = exportApplyOrders({ activityId, ...list.question })
    return openOwnFile(url, `${title}_报名名单_${formatDay()}.xlsx`, at)
  }

  return reactive({
    ...useKeyword(filter, list.reload),
    filter,
    list,
    figures,
    reload,
    sync,
    download,
    total: computed(() => {
      const { question, count } = list
      // Unfiltered, the list's own count is preferred and the figures fill in while it is missing.
      // A narrowed list, or one without a question yet, shows the total of the figures.
      const isAll = question && !Object.values(question).some(Boolean)
      return isAll ? (count ?? figures.value?.total) : figures.value?.total
    }),
  })
}
