/*
 * Provides the links to hand out, the progress of the roster and the settings of the relay for one
 * conference. Links and roster are loaded and the settings opened as soon as the function is
 * called, so `page.activityId` must be set by then. Saving the settings loads links and roster
 * again, and `log` reports separately what staff have done.
 */
import { computed, reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { changeActivityConfig, readActivityConfig } from '@/services/activityConfig.ts'
import {
  guestCopyRelaySignLink,
  guestRelayLogAction,
  guestRelayRoster,
} from '@/services/api/expertNotices.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { countOf, rowsOf, textOf } from '@/services/format/record.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { FEE_WAIVED } from './expert.ts'
import { relayChange, relayFault, toRelayForm } from './relayTexts.ts'
import { extractShareLink } from './shareLink.ts'

/** Experts fill in their data themselves: those on the list through the relay, others by registering. */
export function useRelay(page: PageState) {
  const auth = useAuthStore()

  const links = useLoad(async () => {
    const reply = await guestCopyRelaySignLink(page.activityId, page.at)
    const { targetUrl, link, result, selfSignUrl, selfSignShortUrl } = reply
    return {
      relay: extractShareLink({ targetUrl, link, result }),
      selfSign: extractShareLink({ selfSignShortUrl, selfSignUrl }),
    }
  })

  const roster = useLoad(async () => {
    const { stats, roster: people, activity } = await guestRelayRoster(page.activityId, page.at)
    // A reply without figures fails the load, so that it is not mistaken for a roster with zero
    // experts.
    if (!stats) throw new Error('未获取到接龙进度')
    // Still open is whoever has neither signed nor waived the fee. A missing or unreadable
    // `isServiceSign` becomes 0 or NaN, both of which count as not signed.
    const open = rowsOf(people).filter(
      (row) => !Number(row.isServiceSign) && Number(row.payStatus) !== FEE_WAIVED,
    )
    return {
      total: countOf(stats.total),
      completedCount: countOf(stats.completedCount),
      progressPercent: countOf(stats.progressPercent),
      conference: textOf(activity?.name),
      uncompleted: open.map((row) => textOf(row.rawName) || textOf(row.name) || '专家'),
    }
  })

  const settings = useRecordForm({
    name: '协同分发配置',
    load: () => readActivityConfig(page.activityId, page.at),
    toForm: toRelayForm,
    wrong: relayFault,
    async save(form) {
      await changeActivityConfig(page.activityId, relayChange(form), page.at)
      toastSuccess('协同分发配置已保存生效')
    },
    // The arrow is needed: `reload` is a const declared further down, and naming it here directly
    // would throw before it is initialised.
    reload: () => reload(), // some links are made only once they are wanted
    failed: '保存配置失败',
    stays: true,
  })

  /** The log tells who has asked the experts, and when. */
  function log(action: string, content: string, more = {}) {
    const operatorName = auth.user?.username || '移动端管理员'
    const entry = {
      activityId: page.activityId,
      operatorType: 'admin',
      operatorName,
      action,
      content,
      ...more,
    }
    // Logging runs beside the real work: nobody waits for it, and a failed entry is swallowed so
    // that it can't surface as an unhandled rejection.
    void guestRelayLogAction(entry, page.at).catch(() => {})
  }

  const reload = () => Promise.all([links.reload({ quiet: true }), roster.reload({ quiet: true })])
  void reload()
  settings.open(page.activityId)

  return reactive({
    links,
    roster,
    settings,
    log,
    reload,
    conference: computed(() => roster.value?.conference || page.name || '当前会议'),
  })
}

export type Relay = ReturnType<typeof useRelay>
