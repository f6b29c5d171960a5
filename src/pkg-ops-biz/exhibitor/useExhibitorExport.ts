/*
 * Reads the exhibitors the directory is asked for, turns them into CSV text and hands that to the
 * platform as a file. `run` stops early with a warning when there are no rows. If the file doesn't
 * open, `written` keeps its name, row count and text, until `close` empties it.
 */
import { reactive, shallowRef } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { openFile } from '@/platform/files.ts'
import { toastWarning } from '@/services/feedback.ts'
import { toCsv } from '@/services/format/csv.ts'
import { buildExportFileName } from '@/services/format/fileName.ts'
import { toNumberOr } from '@/services/format/number.ts'
import type { Exhibitor } from './exhibitor.ts'
import type { Directory } from './useDirectory.ts'

const columns: Parameters<typeof toCsv<Exhibitor>>[0] = [
  ['展商ID', ({ id }) => id],
  ['展商名称', ({ name }) => name],
  ['英文名称', ({ nameEn }) => nameEn],
  ['展商级别', ({ isBig }) => (isBig ? '大牌展商' : '普通展商')],
  ['联系人', ({ username }) => username],
  ['联系电话', ({ mobile }) => mobile],
  ['企业外链', ({ url }) => url],
  ['浏览量', ({ views }) => views],
  ['排序', ({ paixu }) => toNumberOr(paixu, 0)],
  ['企业简介', ({ brief }) => brief],
]

/** The directory as a table. Where nothing opens the file, its text shows, too. */
export function useExhibitorExport(page: PageState, directory: Directory) {
  const written = shallowRef<{ fileName: string; rowCount: number; csvContent: string }>()

  const run = useAction(
    async () => {
      const exhibitors = await directory.readAsked()
      if (!exhibitors.length)
        return void toastWarning(
          directory.isNarrowed ? '当前筛选结果为空，暂无可导出展商' : '当前无展商数据可导出',
        )
      const csvContent = toCsv(columns, exhibitors)
      const fileName = buildExportFileName('参展商名录', page.name.slice(0, 24), 'csv')
      const file = new Blob([csvContent], { type: 'text/csv' })
      // A rejection counts the same as an answer of false. The text is ready by then, so a file
      // that can't be opened ends in `written` and not in the failure message.
      const isOpen = await openFile(file, fileName).catch(() => false)
      if (!isOpen) written.value = { fileName, rowCount: exhibitors.length, csvContent }
    },
    { failed: '导出名录失败，请检查网络后重试' },
  )
  return reactive({ run, written, close: () => void (written.value = undefined) })
}
