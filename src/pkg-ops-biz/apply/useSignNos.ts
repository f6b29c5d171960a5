/*
 * Assigns sign numbers to registrations in bulk from one set of settings. A preview and the actual
 * write send the same request apart from a flag, and the preview's result is thrown away as soon
 * as a setting changes. Generating and clearing share one lock, shown as busy, and both close the
 * panel and reload through done. Opening the panel discards an earlier preview but keeps the
 * settings.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { isSame } from '@/components/formMerge.ts'
import type { useChannels } from '@/components/useChannels.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useLatest } from '@/components/useLatest.ts'
import { batchGenerateSignNo, clearSignNo } from '@/services/api/apply.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { countOf, rowsOf, textsOf } from '@/services/format/record.ts'
import {
  buildSignNoRequest,
  newSignNoSettings,
  signNoFormatExample,
  signNoOverwriteModes,
} from './signNos.ts'

/**
 * The counts cover everything matched, while rows holds at most 12 entries, so its length says
 * nothing about the total.
 */
export interface SignNoDryRunResult {
  totalMatched: number
  updatedCount: number
  skippedCount: number
  /** The first of them */
  rows: { contact: string; oldSignNo: string; newSignNo: string; skipped: boolean }[]
}

/** Sign numbers for all registrations at once: tried out first, then written. */
export function useSignNos(
  page: PageState,
  channels: ReturnType<typeof useChannels>,
  reload: (how: { quiet: true }) => unknown,
) {
  const opened = ref(false)
  const settings = reactive(newSignNoSettings())
  // Counts as a draft only while the panel is open and a setting differs from the defaults. The
  // spread makes a plain copy for the comparison.
  useDraft(() => opened.value && !isSame({ ...settings }, newSignNoSettings()))
  const example = computed(() => signNoFormatExample(settings))
  const lock = ref(false)

  // ---------- Dry run ----------

  const dryRun = shallowRef<SignNoDryRunResult>()
  const latest = useLatest()
  /** It holds for the settings that it was made with. */
  function dropDryRun() {
    // A preview still under way must go too, or its late reply would put a result for the former
    // settings back.
    latest.drop()
    dryRun.value = undefined
  }
  // Runs within the change itself, so no old preview is ever shown beside new settings.
  watch(settings, dropDryRun, { flush: 'sync' })

  // Not a mere check: it also shows the warning. A template of nothing but spaces counts as
  // missing, and modes other than 'template' pass.
  const lacksTemplate = () => {
    const lacks = settings.mode === 'template' && !settings.templateText.trim()
    if (lacks) toastWarning('请输入模板表达式')
    return lacks
  }
  // Both ways build their request here, so preview and write can differ in nothing but the flag,
  // as long as the settings and channels stay the same.
  const ask = (preview: boolean) =>
    batchGenerateSignNo(
      buildSignNoRequest(
        page.activityId,
        settings,
        preview,
        channels.list.map(({ id }) => id),
      ),
      page.at,
    )

  const preview = useAction(
    async () => {
      if (lacksTemplate()) return false
      const outcome = await latest.run(() => ask(true))
      // A run that was dropped or overtaken has no outcome and must not touch dryRun. A real
      // failure is thrown on, so that the action can report it.
      if (!outcome) return false
      if ('error' in outcome) throw outcome.error
      const { totalMatched, updatedCount, skippedCount, previewList } = outcome.value
      dryRun.value = {
        totalMatched: countOf(totalMatched),
        updatedCount: countOf(updatedCount),
        skippedCount: countOf(skippedCount),
        rows: rowsOf(previewList)
          .slice(0, 12)
          .map((row) => ({
            ...textsOf(row, 'contact', 'oldSignNo', 'newSignNo'),
            skipped: row.skipped === true,
          })),
      }
    },
    { failed: '生成预览失败' },
  )

  // ---------- Writing ----------

  const done = (how: { quiet: true }) => {
    // Closes before reloading. The refused option gets the bare reload instead, which leaves the
    // panel open.
    opened.value = false
    return reload(how)
  }

  const generate = useAction(
    async () => {
      const { updatedCount, skippedCount } = await ask(false)
      const skipped = countOf(skippedCount)
      toastSuccess(`已生成 ${countOf(updatedCount)} 条序号${skipped ? `（跳过 ${skipped}）` : ''}`, 2400)
    },
    {
      ask: () => ({
        title: '二次确认：批量生成签到序号',
        content: [
          signNoOverwriteModes.find(({ value }) => value === settings.overwriteMode)!.says,
          `格式示例：${example.value}`,
          '确认立即写入？',
        ].join('\n'),
        tone: settings.overwriteMode === 'overwrite_all' ? 'warning' : 'primary',
      }),
      lock,
      failed: '生成序号失败',
      reload: done,
      refused: reload,
    },
  )

  const clear = useAction(
    async () => {
      const { clearedCount } = await clearSignNo({ activityId: page.activityId, scope: 'all' }, page.at)
      toastSuccess(`已清空 ${countOf(clearedCount)} 条签到序号`)
    },
    {
      ask: () => ({
        title: '高危确认：清空全部签到序号',
        content: '确定清空本会议全部报名订单的签到序号？此操作不会删除人工订单备注，但不可撤销。',
        tone: 'danger',
      }),
      lock,
      failed: '清空序号失败',
      reload: done,
      refused: reload,
    },
  )

  return reactive({
    opened,
    settings,
    example,
    dryRun,
    preview,
    clear,
    // The template is checked before the action starts, so nobody is asked to confirm a write that
    // lacks one.
    generate: async () => !lacksTemplate() && generate(),
    /** Something is being written */
    busy: lock,
    open() {
      // The registrations may have changed since the panel was last open, even if the settings
      // haven't.
      dropDryRun()
      opened.value = true
    },
    close: () => void (opened.value = false),
  })
}
