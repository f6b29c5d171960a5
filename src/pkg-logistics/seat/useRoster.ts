/*
 * Takes a customer's list through three steps: it is entered, previewed by the server, then
 * committed. Pasted text and an Excel upload both end in `applyPreview`, which replaces the rows,
 * the suggested hall and its form and moves on to the preview. The commit sends those previewed
 * rows with the hall choice and the options, not the text that was typed. Both previews and the
 * commit are given the lock of the seat writes. When the outcome of a commit is unknown, `recheck`
 * drops the rows and goes back to the first step, but keeps the text so that it can be read again.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import type { useSeatHalls } from '@/renderer/useSeatHalls.ts'
import {
  commitSeatRoster,
  previewSeatRoster,
  seatRosterExcelUrl,
  seatRosterTemplateUrl,
} from '@/services/api/seats.ts'
import { toastInfo } from '@/services/feedback.ts'
import { chooseAndUpload, openOwnFile } from '@/services/files.ts'
import { compactMobiles } from '@/services/format/mobile.ts'
import { listLines } from '@/services/format/pastedList.ts'
import type { Row } from '@/services/format/record.ts'
import { ApiError } from '@/services/request.ts'
import {
  buildRosterCommitRequest,
  isIssue,
  newRosterOptions,
  rosterFault,
  summarizeRoster,
  toAutoVenueForm,
  toCommitResult,
  toPreviewRows,
  type AutoVenueForm,
  type RosterPreviewRow,
} from './roster.ts'
import type { SeatWrites } from './useSeatWrites.ts'

/** A customer's list of people becomes attendees with seats, in a hall that may be made for it. */
export function useRoster(
  { page, lock }: SeatWrites,
  halls: ReturnType<typeof useSeatHalls>,
  imported: (venueId: string) => void,
) {
  const opened = ref(false)
  const step = ref<'enter' | 'preview' | 'done'>('enter')
  const source = ref<'paste' | 'excel'>('paste')
  /** "" for a hall that is made */
  const venueId = ref('')
  const text = ref('')
  const options = ref(newRosterOptions())

  // A shallowRef notices a new array, not a change inside it. Rows are therefore replaced whole,
  // as `remove` does; a splice would leave the counts and the summary stale.
  const rows = shallowRef<RosterPreviewRow[]>([])
  const suggested = shallowRef<Row>({})
  const venue = ref<AutoVenueForm>(toAutoVenueForm())
  const onlyIssues = ref(false)
  const result = shallowRef<ReturnType<typeof toCommitResult>>()

  // The suggestion, the hall form, `onlyIssues` and the last result keep their old values here.
  // That does no harm, because `applyPreview` sets the first three before the preview step and the
  // commit sets the result before the last one.
  function open() {
    step.value = 'enter'
    source.value = 'paste'
    venueId.value = halls.shownId.value
    text.value = ''
    options.value = newRosterOptions()
    rows.value = []
    opened.value = true
  }

  // Typed text or rows that were read are worth a question before they are dropped. Blanks alone
  // aren't, and after the import there is nothing left to lose.
  const isBegun = () =>
    opened.value && step.value !== 'done' && (text.value.trim() !== '' || rows.value.length > 0)
  const mayDrop = useDraft(isBegun, {
    title: '放弃未导入的名单',
    content: '名单还没有导入落座。',
    cancelText: '继续导入',
  })
  // While the lock is held the sheet stays open without any question. Otherwise it closes when the
  // draft may be dropped.
  async function leave() {
    if (!lock.value && (await mayDrop())) opened.value = false
  }

  // ---------- What the server reads in it ----------

  function applyPreview(reply: { msg?: string; data?: Row }, failed: string) {
    if (!reply.data) throw new Error(reply.msg || failed)
    const read = toPreviewRows(reply.data.rows)
    if (!read.length) throw new Error('未解析到有效名单行，请检查格式')
    // Both checks stand before the first assignment, so a reply without data or without rows
    // leaves the earlier preview and the step as they were.
    rows.value = read
    suggested.value = { ...(reply.data.suggestedVenue as Row | undefined) }
    venue.value = toAutoVenueForm(suggested.value)
    onlyIssues.value = false
    // Every new preview turns this on again, whatever was chosen for the one before.
    options.value.autoCreateVenue = true
    step.value = 'preview'
  }

  const previewPastedRoster = useAction(
    async () => {
      const rawText = listLines(compactMobiles(text.value)).join('\n').trim()
      // No chosen hall is "" here and null in this request. The upload below leaves the field out
      // instead, since spreading "" adds nothing.
      const request = { activityId: page.activityId, venueId: venueId.value || null, rawText }
      applyPreview(await previewSeatRoster(request, page.at), '名单解析失败')
    },
    { failed: '名单解析失败，请检查内容格式', cut: 32, lock },
  )

  const previewExcelRoster = useAction(
    async () => {
      const workbook = await chooseAndUpload({
        url: seatRosterExcelUrl,
        extensions: ['xlsx', 'xls'],
        allowNoUrl: true,
        formData: { activityId: page.activityId, ...(venueId.value && { venueId: venueId.value }) },
        appidOverride: page.at,
      })
      // Choosing no file is no failure: what was entered or previewed before stays.
      if (!workbook) {
        toastInfo('已取消选择文件')
        return false
      }
      applyPreview(workbook.response as { data?: Row }, 'Excel 解析结果为空')
    },
    { failed: 'Excel 上传解析失败', lock },
  )

  // ---------- Taking it in ----------

  const summary = computed(() => summarizeRoster(rows.value))
  // `rosterFault` and the request are both built from this one object, so a field that is checked
  // before the question is the same field that gets sent.
  const roster = computed(() => ({
    activityId: page.activityId,
    venueId: venueId.value,
    rows: rows.value,
    suggested: suggested.value,
    venue: venue.value,
    options: options.value,
  }))

  /** Whether it is in, nobody knows. The halls tell something; what is sent next has to be read anew. */
  async function recheck() {
    // The ids have to be taken before the reload, since a hall counts as made by the lost commit
    // only when its id is new and its name is the trimmed one asked for. With halls a and b before
    // and a new c of that name after, c becomes the chosen hall, and the next try starts from it
    // rather than from a hall still to be made.
    const before = new Set(halls.halls.value?.map(({ id }) => id))
    const wanted = venueId.value ? undefined : venue.value.name.trim()
    rows.value = []
    step.value = 'enter'
    await halls.reload({ quiet: true })
    const made = halls.halls.value?.find(({ id, name }) => name === wanted && !before.has(id))
    if (made) venueId.value = made.id
  }

  const submitRosterImport = useAction(
    async () => {
      const reply = await commitSeatRoster(buildRosterCommitRequest(roster.value), page.at)
      const outcome = reply.result ?? reply.data
      if (!outcome) throw new ApiError('导入结果未确认', { kind: 'server' }) // as if its reply was lost
      result.value = toCommitResult(outcome)
      step.value = 'done'
      // The id comes from the outcome, because `venueId` is still "" when the hall was made by
      // this import.
      imported(result.value.venueId)
    },
    {
      ask() {
        const fault = rosterFault(roster.value)
        if (fault) throw new Error(fault)
        const { createImportOrder, autoPublishVenue, duplicateSeatStrategy } = options.value
        // Each entry is its text or false, and the false ones are filtered out. With 12 valid
        // people and only the order ticked, the question reads 即将导入 12 位有效人员（同步生成 0 元导入单），确认执行？;
        // with no extras the brackets go too.
        const extras = [
          !venueId.value && `自动建厅「${venue.value.name.trim()}」`,
          createImportOrder && '同步生成 0 元导入单',
          duplicateSeatStrategy === 'OVERWRITE_UNLOCKED' && '覆盖未锁定座位',
          autoPublishVenue && '导入后自动发布排座厅',
        ].filter(Boolean)
        return {
          title: '确认提交名单并落座',
          content: `即将导入 ${summary.value.valid} 位有效人员${extras.length ? `（${extras.join('、')}）` : ''}，确认执行？`,
          confirmText: '确认落地',
        }
      },
      failed: '导入落座失败，请重试',
      cut: 34,
      lock,
      recheck,
      refused: halls.reload,
      unsure: '上次导入结果未确认，名单可能已经导入。',
    },
  )

  // The `rows` given out may be narrowed to those with issues. Total, summary and commit work on
  // the whole list, so that switch doesn't change what is sent.
  return reactive({
    opened,
    open,
    leave,
    step,
    source,
    venueId,
    text,
    options,
    venue,
    onlyIssues,
    summary,
    result,
    issues: computed(() => rows.value.filter(isIssue).length),
    rows: computed(() => (onlyIssues.value ? rows.value.filter(isIssue) : rows.value)),
    total: computed(() => rows.value.length),
    // A removed row is gone from the summary and the commit as well, not just from view.
    remove: ({ key }: RosterPreviewRow) => void (rows.value = rows.value.filter((row) => row.key !== key)),
    previewPastedRoster,
    previewExcelRoster,
    submitRosterImport,
    downloadTemplate: () => openOwnFile(seatRosterTemplateUrl(), '客户名单快速排座导入模板.xlsx', page.at),
  })
}
