/*
 * Holds the state of the scoring page: the configuration, the summary with its ranking, and the
 * paged records of judges, which load separately and reload together. Staff actions build on
 * these. Whatever depends on the current rules, such as switching scoring on or showing the
 * judges' code, reads the configuration again first. Saving from the sheet and switching share one
 * lock, and the page's components share one instance through sharedByPage.
 */
import { computed, reactive, ref } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useShareLink } from '@/components/useShareLink.ts'
import {
  getMeetingScoreConfig,
  getMeetingScoreSummary,
  listMeetingScoreRecords,
  meetingScoreExportUrl,
  saveMeetingScoreConfig,
} from '@/services/api/scoring.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { cleanFileName } from '@/services/format/fileName.ts'
import { buildJudgeScoreLink, resolveSiteBase } from '@/services/siteLinks.ts'
import { buildScoreConfigPayload, countEnabledItems, normalizeScoreConfig } from './scoreConfig.ts'
import { buildJudgeShareMessage, judgeCodeHint } from './judgeInvitation.ts'
import {
  extremeRuleStateOf,
  toMeetingScoreRecord,
  toMeetingScoreSummary,
  type MeetingScoreRecord,
} from './scoreResults.ts'
import { useScoreConfig } from './useScoreConfig.ts'

export type ScoreTab = 'summary' | 'records'

const NO_FORMS = '请先配置至少一张评分表后再开启'

/** What judges score in the hall: its rules, the ranking, and each judge's marks. */
function createMeetingScore() {
  // The arrows put off looking up reload, a const that is set further down; reachBottom is a
  // hoisted function and can be passed directly.
  const page = usePage({ start: () => reload(), pull: () => reload(), reachBottom })
  const tab = ref<ScoreTab>(page.query.tab === 'records' ? 'records' : 'summary')
  const mayConfigure = computed(() => page.may('exam_eval:score'))

  /** As it is now; undefined when the conference has none yet. */
  async function readConfig() {
    const { config, data } = await getMeetingScoreConfig(page.activityId, page.at)
    return config ?? data ?? undefined
  }
  const config = useLoad(
    async () => {
      const row = await readConfig()
      // Null means that there is no configuration; undefined is left for one that hasn't been
      // loaded. itemCount relies on the difference.
      return row ? normalizeScoreConfig(row) : null
    },
    () => page.activityId,
  )
  const summary = useLoad(
    async (activityId) => {
      const { summary: sent, data } = await getMeetingScoreSummary(activityId, page.at)
      return toMeetingScoreSummary(sent ?? data ?? {})
    },
    () => page.activityId,
  )

  const keyword = ref('')
  const records = usePagedList({
    // Trimmed, so that spaces around a keyword don't make another question.
    question: () => ({ keyword: keyword.value.trim() }),
    load: pagesOf(page, listMeetingScoreRecords, toMeetingScoreRecord),
    key: ({ id }: MeetingScoreRecord) => id,
  })
  /** The judge whose marks are unfolded */
  const openedId = ref('')
  function reachBottom() {
    // The summary has no further pages, so reaching its bottom loads nothing.
    if (tab.value === 'records') void records.more()
  }

  /** One network, one message: what else failed says so where it stands. */
  const reload = ({ quiet = false } = {}) =>
    Promise.all([config.reload({ quiet }), summary.reload({ quiet: true }), records.reload({ quiet: true })])

  /** What shows, though its reload has failed */
  const older = computed(() => {
    // The first of the three that is stale but still filled speaks for all, with its own loading
    // time; its reload renews all three.
    const old = [config, summary, records].find(({ stale, state }) => stale && state === 'filled')
    return old && { state: old.state, stale: true, loadedAt: old.loadedAt, reload }
  })

  const itemCount = computed(() => {
    // Unknown until both loads have answered, so that no passing 0 is shown.
    if (config.value === undefined || !summary.value) return undefined
    // With no enabled items configured, the summary's own count stands in.
    return countEnabledItems(config.value?.forms ?? []) || summary.value.itemCount
  })
  const extremeRule = computed(() => {
    // While the summary is loading, both count as 0, so the rule can show as wanted but not yet as
    // applied.
    const { removeHighestLowest = 0, recordCount = 0 } = summary.value ?? {}
    return extremeRuleStateOf(config.value?.removeHighestLowest ?? 0, removeHighestLowest, recordCount)
  })

  // ---------- What staff do ----------

  const saving = ref(false)
  // Gets the same lock as the toggle: each sends the whole configuration, and two saves at once
  // could overwrite one another.
  const sheet = useScoreConfig({ page, readConfig, reload, lock: saving })

  const toggle = useAction(
    async (enabled: 0 | 1) => {
      // Read anew because the whole configuration is sent back: an older copy would undo what a
      // colleague has changed since. It is normalized and not made editable, so the stored order
      // survives and only enabled differs.
      const row = await readConfig()
      const now = row && normalizeScoreConfig(row)
      // The forms may have gone since the page was loaded, so the check before the question isn't
      // enough.
      if (!now?.forms.length) throw new Outdated(NO_FORMS)
      await saveMeetingScoreConfig(buildScoreConfigPayload({ ...now, enabled }, page.activityId), page.at)
      toastSuccess(enabled ? '已开启现场打分' : '已关闭现场打分')
    },
    {
      ask: (enabled) =>
        enabled
          ? {
              title: '开启现场打分',
              content: '开启后现场评委即可扫码进入打分页提交评分，确认开启？',
            }
          : {
              title: '关闭现场打分',
              content: '关闭后现场评委将暂停提交新评分（已提交记录完整保留），确认关闭？',
              tone: 'danger',
            },
      failed: '切换状态失败',
      lock: saving,
      reload: config.reload,
    },
  )
  function toggleMeetingScore() {
    // The value passed is the state to reach: 0 when scoring is on, 1 when it is off. Without
    // forms there is nothing to switch, and the sheet opens instead.
    if (config.value?.forms.length) return toggle(config.value.enabled ? 0 : 1)
    toastWarning(NO_FORMS)
    sheet.open()
  }

  /** As they are now: a colleague may have renewed the code that judges need. */
  async function readRules() {
    // A failed reload can leave the older value in place, so it has to stop here; otherwise judges
    // might be given a passcode that no longer holds.
    if (!(await config.reload({ quiet: true }))) throw config.error
    return config.value ?? normalizeScoreConfig({})
  }

  const code = useShareLink()
  const openJudgeQr = useAction(
    async () => {
      // Badge, hint and share message all use this one reading, so they can't name different
      // passcodes.
      const rules = await readRules()
      void code.open(
        {
          title: '评委现场打分码',
          subtitle: page.name || '现场扫码演讲打分',
          badge: rules.enabled ? '已开启' : '未开启',
          hint: judgeCodeHint(rules),
        },
        async () => {
          // The link comes first, since the message contains it.
          const url = buildJudgeScoreLink(await resolveSiteBase(page.at), page.activityId)
          return { url, shareMessage: buildJudgeShareMessage(url, rules, page.name) }
        },
        '暂未获取到有效链接，请稍后重试',
      )
    },
    { failed: '暂未获取到有效链接，请稍后重试' },
  )

  const exportScores = useAction(
    () =>
      openOwnFile(
        meetingScoreExportUrl(page.activityId),
        `${cleanFileName(page.name || '会议', 30)}_现场评分数据.xlsx`,
        page.at,
      ),
    { failed: '导出失败，请稍后重试' },
  )

  return reactive({
    page,
    tab,
    mayConfigure,
    config,
    summary,
    records,
    keyword,
    openedId,
    reload,
    older,
    itemCount,
    extremeRule,
    sheet,
    toggle,
    toggleMeetingScore,
    readRules,
    code,
    openJudgeQr,
    exportScores,
  })
}

/**
 * One creates the state for a page, the other gets at it from within that page.
 */
export const { start: startMeetingScore, use: useMeetingScore } = sharedByPage(createMeetingScore)
