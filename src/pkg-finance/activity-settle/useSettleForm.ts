/*
 * Adds or changes a settlement sheet through one form. Whether a loaded sheet is at hand decides
 * the guard's wording, the endpoint and the message; without one, the sheet is new. An ended sheet
 * raises a question before it's saved, and changes by others are put into words by clash. The
 * request itself goes through once, which supplies the repeat token.
 */
import { clashFrom, newsOf, newsOfYuan } from '@/components/formMerge.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import { createRepeatToken } from '@/services/api/repeatToken.ts'
import { listActivitySettles, saveActivitySettle, updateActivitySettle } from '@/services/api/settlement.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { rowsOf } from '@/services/format/record.ts'
import { readSheet } from '../books/readSheet.ts'
import { SETTLED, toActivitySettle, type ActivitySettle } from '../books/settleSheets.ts'
import { settlePayState } from './ledger.ts'
import { makeActivitySettleForm, settleBody, settleFault, settleRecordToForm } from './settleForm.ts'
import type { Settlement } from './useSettlement.ts'

/** Cancelled or refunded: once saved, it counts again. */
const isEnded = ({ priceStatus }: ActivitySettle) => priceStatus > SETTLED

/** A sheet, new or changed */
export function useSettleForm({ page, lock, ledger }: Settlement) {
  const once = useRequestId(() => createRepeatToken(page.at), '获取防重提交令牌失败，请稍后重试')

  // Reads form, which is declared below; that works because the form calls it later. A new sheet
  // or one that hasn't ended needs no question.
  function revival(): HostModalOptions | undefined {
    const sent = form.sent
    if (!sent || !isEnded(sent)) return undefined
    const content = `该单当前为「${settlePayState(sent).label}」，保存后状态将重新计算，确认继续？`
    return { title: '保存结算单', content, tone: 'warning' }
  }

  const form = useRecordForm({
    name: '结算单',
    load: (id) => readSheet(id, page.at),
    toForm: (sent) => (sent ? settleRecordToForm(sent) : makeActivitySettleForm()),
    wrong: settleFault,
    // The state is mentioned only if the sheet ended after it was opened. One that had ended
    // before is left to revival.
    clash: (typed, seen, now) =>
      clashFrom(
        isEnded(now) && now.priceStatus !== seen.priceStatus
          ? `该单现为「${settlePayState(now).label}」`
          : '',
        newsOfYuan('结算金额', typed.price, seen.price, now.price),
        newsOfYuan('客户付金额', typed.clientPrice, seen.clientPrice, now.clientPrice),
        newsOf('备注说明', typed.remarks, seen.remarks, now.remarks),
      ),
    ask: revival,
    together: [['isInvoice', 'invoiceType', 'taxRate']],
    async save(typed, sent) {
      await lock.guard(sent ? '修改结算单' : '新增结算单')
      // The token is added only in the callback, so the body given to once is the bare content.
      const body = { activityId: page.activityId, appid: page.at, ...settleBody(typed, sent) }
      const send = sent ? updateActivitySettle : saveActivitySettle
      await once(body, (repeatToken) => send({ repeatToken, ...body }, page.at))
      toastSuccess(sent ? '结算单已更新' : '结算单已新增')
    },
    // Finds sheets of this conference that bear the same name. The search may also return longer
    // names that contain it, so only exact matches are kept, among the first 200 results.
    async alike({ name }) {
      const found = await listActivitySettles(
        { activityId: page.activityId, name: name.trim(), page: 1, limit: 200 },
        page.at,
      )
      const sheets = rowsOf(found.page?.list).map(toActivitySettle)
      return sheets.filter((sheet) => sheet.name === name.trim()).map(({ id }) => id)
    },
    reload: () => ledger.reload({ quiet: true }),
  })
  return form
}
