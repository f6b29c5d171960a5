/*
 * Holds the state of the settlement page: the chosen hotel and period, a preview, and the ledgers
 * of handovers and settlements. The period feeds the preview and new records, but the ledgers are
 * asked by hotel only. Creating a handover, creating a settlement and importing a bill share one
 * lock with the ledgers, and each ends in reloadAfter. That tells other pages about the change and
 * reads both ledgers again.
 */
import { computed, reactive, ref } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import {
  createHotelHandover,
  createHotelSettlement,
  listHotelHandovers,
  listHotelSettlements,
  settlementBillUrl,
} from '@/services/api/hotelSettlement.ts'
import { silent } from '@/services/api/options.ts'
import { makeRequestId } from '@/services/api/requestId.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { chooseAndUpload, openOwnFile } from '@/services/files.ts'
import { addDays, formatDay } from '@/services/format/date.ts'
import { yuan } from '@/services/format/number.ts'
import { sendPageEvent } from '@/services/pageEvents.ts'
import { toHandover, toSettlement, type HotelSettlement } from '../lodging/handovers.ts'
import { useHotels } from '../lodging/useHotels.ts'
import { useLedger } from '../lodging/useLedger.ts'
import { handoverSteps, settlementSteps } from './steps.ts'
import { usePreview } from './usePreview.ts'

export type SettlementTab = 'handover' | 'settle'

/** Tells a hotel who comes, and settles with it who came. */
function createSettlementDesk() {
  // reload is a const defined below, so the arrow puts off reading it until someone pulls.
  const page = usePage({ start, pull: () => reload() })
  // Any other value in the query, or none, opens the handovers.
  const tab = ref<SettlementTab>(page.query.tab === 'settle' ? 'settle' : 'handover')
  const hotels = useHotels(page)
  const today = formatDay()
  // Three days either way make seven with today: on 10 June it is 7 to 13 June.
  const days = reactive({ startDate: addDays(today, -3), endDate: addDays(today, 3) })
  // Built anew at each call, so requests and preview get the hotel and days of that moment.
  const period = () => ({ hotelActivityId: hotels.id, ...days })
  const preview = usePreview(page, () => ({ tab: tab.value, ...period() }))

  // ---------- What there is ----------

  const lock = ref(false)
  const changed = () => sendPageEvent('hotel-data-changed')
  const common = {
    page,
    limit: 30,
    lock,
    changed,
    // With no hotel chosen the empty id becomes undefined, so it isn't taken for the id of a
    // hotel.
    question: () => ({ hotelActivityId: hotels.id || undefined }),
  }
  const handovers = useLedger({
    ...common,
    load: listHotelHandovers,
    toEntry: toHandover,
    steps: handoverSteps,
  })
  const settlements = useLedger({
    ...common,
    load: listHotelSettlements,
    toEntry: toSettlement,
    steps: settlementSteps,
  })
  /** Both: their tabs say how many there are. */
  const reload = (how?: { quiet: boolean }) =>
    Promise.all([handovers.list.reload(how), settlements.list.reload({ quiet: true })])

  // The hotels come first, so the ledgers are asked with the id that holds once the list is there.
  async function start() {
    await hotels.list.reload({ quiet: true })
    await reload({ quiet: true })
  }
  // Starts over only if the hotel list had failed; a page that has its hotels is left alone.
  useBackOnline(() => hotels.list.state === 'failed', start)
  // The page binds to this and not to hotels.id, because the setter is what reads the ledgers for
  // the new hotel. The preview needs no call, as it watches the id itself.
  const hotelId = computed({
    get: () => hotels.id,
    set(id) {
      hotels.id = id
      void reload({ quiet: true })
    },
  })

  // ---------- New ones ----------

  const reloadAfter = () => {
    changed()
    return reload({ quiet: true })
  }

  // The request id goes along with the content. The unsure message below relies on it: unchanged
  // content sent again must carry the same id to be known as the same batch.
  const handoverOnce = useRequestId(() => makeRequestId('mob_ho'))
  const handover = useRecordForm({
    name: '交接批次',
    toForm: () => ({ recipientName: '', recipientMobile: '', remarks: '' }),
    async save(form) {
      // Texts are trimmed and blank ones become undefined: " Li " is sent as "Li", and three
      // spaces as nothing.
      const typed = Object.entries(form).map(([field, text]) => [field, text.trim() || undefined])
      const content = { activityId: page.activityId, ...period(), ...Object.fromEntries(typed) }
      // The content is passed without the requestId, as the id is made for it and added only in
      // the request.
      await handoverOnce(content, (requestId) => createHotelHandover({ ...content, requestId }, page.at))
      toastSuccess('交接批次已生成')
    },
    failed: '生成交接批次失败',
    unsure: '上次提交结果未确认，批次可能已生成；内容不变时再次提交不会重复。',
    lock,
    reload: reloadAfter,
  })

  // Kept apart from the handover's, so a handover in between doesn't disturb a settlement that is
  // still unsure.
  const settlementOnce = useRequestId(() => makeRequestId('mob_st'))
  const settle = useAction(
    async () => {
      // Only activity, hotel and days make up the content, which is why the unsure message speaks
      // of unchanged days.
      const content = { activityId: page.activityId, ...period() }
      await settlementOnce(content, (requestId) => createHotelSettlement({ ...content, requestId }, page.at))
      toastSuccess('结算单已生成')
    },
    {
      async ask() {
        // The question quotes the total, so it is asked only after a fresh preview. If that fails,
        // its error is thrown and nothing is created.
        if (!(await preview.load.reload({ quiet: true }))) throw preview.load.error // rooms may have changed hands
        const { startDate, endDate } = days
        return {
          title: '确认生成退房结算单',
          content: `将为「${hotels.chosen?.name ?? '合作酒店'}」（${startDate} ~ ${endDate}）生成不可覆盖的结算快照，系统合计 ${yuan(preview.total)}，确定继续吗？`,
          confirmText: '确认生成',
        }
      },
      failed: '生成结算单失败',
      unsure: '上次提交结果未确认，结算单可能已生成；日期不变时再次提交不会重复。\n',
      lock,
      reload: reloadAfter,
    },
  )

  // ---------- Files ----------

  const importBill = useAction(
    async ({ id }: HotelSettlement) => {
      // Takes one spreadsheet or CSV and sends it to the address of this settlement's bill.
      const bill = await chooseAndUpload({
        ...silent,
        url: settlementBillUrl(id),
        appidOverride: page.at,
        extensions: ['xlsx', 'xls', 'csv'],
        allowNoUrl: true,
      })
      // Without a bill it ends here with false, and no import is announced.
      if (!bill) return false
      toastSuccess('酒店账单已导入并自动对账')
    },
    { failed: '导入酒店账单失败', lock, reload: reloadAfter },
  )
  const download = (url: string, name: string) => openOwnFile(url, name, page.at)

  return reactive({
    page,
    tab,
    hotels,
    hotelId,
    days,
    preview,
    lock,
    handovers,
    settlements,
    start,
    reload,
    handover,
    settle,
    importBill,
    download,
  })
}

export const { start: startSettlementDesk, use: useSettlementDesk } = sharedByPage(createSettlementDesk)
