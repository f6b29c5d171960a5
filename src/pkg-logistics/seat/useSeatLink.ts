/*
 * Builds the public link by which guests find their seats and opens the lists for export, both for
 * the hall that `hall` answers at that moment. The link needs the site's base address, which may
 * not be there yet when somebody copies. A draft hall can still be shared, but only after a
 * question.
 */
import { computed, reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useSiteBase } from '@/components/useSiteBase.ts'
import { buildSeatExportUrl, type SeatVenue } from '@/services/api/seats.ts'
import { copyText } from '@/services/clipboard.ts'
import { chooseAction } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { buildSeatLookupLink, resolveSiteBase } from '@/services/siteLinks.ts'

/**
 * The chosen index is used on this array, so the order shown and the order here are one.
 */
const sheets = [
  { kind: 'excel', label: '导出排座明细表 (Excel)', file: '排座明细表.xlsx' },
  { kind: 'placards', label: '导出桌签 / 席位卡清单', file: '桌签席位卡清单.xlsx' },
  { kind: 'unarrivedVip', label: '导出未到 VIP 预警名单', file: '未到VIP预警名单.xlsx' },
] as const

interface ShownHall {
  id: string
  venue?: SeatVenue
  published: boolean
}

/** What leaves the console: the link by which guests find their seats, and lists to print. */
export function useSeatLink(page: PageState, hall: () => ShownHall) {
  const site = useSiteBase(() => page.ready && page.at)
  const linkTo = (base: string, { id } = hall()) => buildSeatLookupLink(base, page.activityId, id)

  const copyLink = useAction(
    (shown: ShownHall) => {
      const base = site.value ?? resolveSiteBase(page.at)
      // The promise itself is handed to `copyText`, not its result. The copying thus starts within
      // the tap, and browsers may refuse the clipboard once a wait has come between.
      const link = Promise.resolve(base).then((found) => linkTo(found, shown))
      return copyText(link, '已复制 3D 寻座公共链接，可直接转发 VIP')
    },
    {
      ask({ venue, published }) {
        // Without a hall record or with a published hall there is nothing to ask.
        if (!venue || published) return undefined
        return {
          title: '排座厅尚未发布（草稿态）',
          content: `当前会场「${venue.name ?? ''}」为草稿状态，嘉宾打开寻座链接将查不到座位。是否仍要复制链接？`,
        }
      },
      failed: '生成寻座链接失败',
      cut: 32,
    },
  )

  async function exportSeating() {
    // Read before the choice, so the export stays with this hall even if another is shown
    // meanwhile.
    const { id } = hall()
    const chosen = await chooseAction({ actions: sheets.map(({ label }) => ({ label })) })
    if (chosen === null) return
    const { kind, file } = sheets[chosen]!
    await openOwnFile(buildSeatExportUrl(kind, id), file, page.at)
  }

  return reactive({
    site,
    link: computed(() => site.value && linkTo(site.value)),
    /** The link is held up as a code */
    showsCode: ref(false),
    // The hall is read once per tap, so question and link are about the same one.
    copySeatLookupLink: () => copyLink(hall()),
    exportSeating,
  })
}
