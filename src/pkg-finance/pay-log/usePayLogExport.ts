/*
 * Exports the payments that show, either as a report fetched from the server or as a CSV table
 * built from the loaded rows. Both call shown() at the moment of use, so they follow the current
 * account, filter and rule. open() freezes its result in `table`, which save() then writes to a
 * file, so open() has to come first.
 */
import { reactive, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { openFile } from '@/platform/files.ts'
import {
  payLogCombinedExportUrl,
  payLogDailySummaryExportUrl,
  payLogExportUrl,
} from '@/services/api/payLogs.ts'
import { showHostToast } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { buildExportFileName } from '@/services/format/fileName.ts'
import type { Params } from '@/services/request.ts'
import type { PayLog } from './payLog.ts'
import { buildPayLogCsv } from './payLogExport.ts'
import type { ClearingRule } from './payLogFilter.ts'

/**
 * byMode puts the settle mode into the file name, for example "清算批次汇总_T1", which keeps exports
 * made under different modes apart.
 */
const reports = {
  combined: { name: '综合对账表', extension: 'xlsx', urlOf: payLogCombinedExportUrl, byMode: true },
  detail: { name: '支付流水明细', extension: 'csv', urlOf: payLogExportUrl, byMode: false },
  daily: { name: '清算批次汇总', extension: 'csv', urlOf: payLogDailySummaryExportUrl, byMode: true },
}
export type PayLogReport = keyof typeof reports

interface Shown {
  at: string
  /** What the list asks the server for */
  query: Params
  rule: ClearingRule
  /** Whose payments these are */
  subject: string
  rows: readonly PayLog[]
}

/** What shows, as the server's reports, or as a table of what is on the device. */
export function usePayLogExport(shown: () => Shown) {
  // A snapshot: later changes to the list or the rate don't reach it until open() runs again.
  const table = shallowRef<{ fileName: string; count: number; csv: string }>()
  const fileName = (name: string, extension: string) =>
    buildExportFileName(name, shown().subject.slice(0, 32), extension)

  function open() {
    const { rows, rule } = shown()
    // Without rows the text is empty and has no header line; the count of 0 goes with it.
    const csv = rows.length ? buildPayLogCsv(rows, rule.feeRate) : ''
    table.value = { fileName: fileName('支付对账流水', 'csv'), count: rows.length, csv }
  }

  const download = useAction(
    (kind: PayLogReport) => {
      const { name, extension, urlOf, byMode } = reports[kind]
      // The list's query is used for all three reports, so they carry its view and keyword as well
      // as its days.
      const { at, query, rule } = shown()
      const title = byMode ? `${name}_${rule.settleMode}` : name
      return openOwnFile(urlOf(query, at), fileName(title, extension), at)
    },
    { failed: '导出失败，请检查网络后重试' },
  )

  const save = useAction(
    async () => {
      // Needs an open table; after close() there is nothing to save.
      const { csv, fileName } = table.value!
      const isOpen = await openFile(new Blob([csv], { type: 'text/csv' }), fileName)
      if (!isOpen) showHostToast('已下载，请从系统文件打开')
    },
    { failed: '保存失败，请复制 CSV 文本' },
  )

  return reactive({ table, open, download, save, close: () => void (table.value = undefined) })
}
