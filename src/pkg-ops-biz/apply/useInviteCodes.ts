/*
 * Keeps the invite codes of one chosen channel: channelId and the filter make up the list's
 * question, and a watcher reloads the list when either changes. List replies also carry counts for
 * the channel, which are held in stats apart from the rows. Once the channels are loaded, settle
 * keeps the current channel or searches for a likely one, and choose cancels such a search.
 * Generating and deleting hand list.reload to their actions, while copying asks the service by
 * itself and leaves the list alone.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import type { Channel, useChannels } from '@/components/useChannels.ts'
import { useKeyword } from '@/components/useKeyword.ts'
import { useLatest } from '@/components/useLatest.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  batchGenerateApplyInviteCodes,
  deleteApplyInviteCodes,
  listApplyInviteCodes,
} from '@/services/api/apply.ts'
import { copyText } from '@/services/clipboard.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { countOf, isOne, rowsOf, textsOf, type Row } from '@/services/format/record.ts'
import { pickInviteChannel } from './inviteChannel.ts'

export const inviteCodeStates = {
  unused: { label: '未使用', tone: 'ok' },
  used: { label: '已使用', tone: 'slate' },
} as const satisfies Record<string, Lamp>
/**
 * The asks of the chosen entry are spread into the list's question. 'all' adds nothing, so isUse
 * is then absent rather than empty.
 */
export const inviteCodeFilters = [
  { value: 'all', label: '全部', asks: {} },
  { value: 'unused', label: inviteCodeStates.unused.label, asks: { isUse: '0' } },
  { value: 'used', label: inviteCodeStates.used.label, asks: { isUse: '1' } },
] as const
type InviteCodeFilter = (typeof inviteCodeFilters)[number]['value']

export const inviteCodeBatchSizes = [1, 5, 10, 20, 50] as const

const toInviteCode = (row: Row) => ({
  ...textsOf(row, 'inviteCode', 'useByName', 'useTime', 'createOn'),
  id: normalizeId(row.id),
  isUse: isOne(row.isUse),
})
export type ApplyInviteCode = ReturnType<typeof toInviteCode>

const toStats = (row: Row) => ({
  totalCount: countOf(row.totalCount),
  usedCount: countOf(row.usedCount),
  unusedCount: countOf(row.unusedCount),
})

/** The codes of one channel at a time: made, handed out, taken back. */
export function useInviteCodes(page: PageState, channels: ReturnType<typeof useChannels>) {
  const channelId = ref('')
  const filter = reactive({ keyword: '', state: 'all' as InviteCodeFilter })
  const loadPage = pagesOf(page, listApplyInviteCodes, toInviteCode)
  const list = usePagedList({
    // The same text goes out as key and as keyword, and an empty one as undefined. With 'ab' typed
    // and 'used' chosen, the question is the channelId, key 'ab', keyword 'ab' and isUse '1'. The
    // find can't miss, as the type of filter.state is drawn from the same table.
    question: () => ({
      channelId: channelId.value,
      key: filter.keyword || undefined,
      keyword: filter.keyword || undefined,
      ...inviteCodeFilters.find(({ value }) => value === filter.state)!.asks,
    }),
    load: loadPage,
    key: ({ id }: ApplyInviteCode) => id,
  })
  // An empty channelId loads nothing, so the moment in settle between two channels causes no
  // request.
  watch([channelId, filter], () => channelId.value && list.reload())

  /** Of the whole channel, whatever the list is narrowed to */
  const stats = shallowRef<ReturnType<typeof toStats>>()
  // Cleared in the same step as the assignment, so the counts of the former channel can't stand
  // beside the new id. The reload above is started by a later flush, so this can't wipe the counts
  // which that reload brings.
  watch(channelId, () => (stats.value = undefined), { flush: 'sync' })
  // A reply without a totalCount leaves the counts as they are instead of turning them into zeros.
  watch(
    () => list.stats,
    (sent) => sent?.totalCount != null && (stats.value = toStats(sent)),
  )

  // ---------- Which channel ----------

  const finding = useLatest()
  // One row is enough, as just the count matters. A total of 0 in stats is taken as it is; only a
  // missing one falls back to the total of the page.
  async function countCodes(id: string) {
    const found = await loadPage({ page: 1, limit: 1 }, { channelId: id })
    return countOf(found?.stats?.totalCount ?? found?.totalCount)
  }
  // Runs whenever the channels arrive anew. If the current channel is still among them, its list
  // is merely refreshed; otherwise it is cleared first, which also drops its counts, and a search
  // follows.
  async function settle(known: readonly Channel[]) {
    if (known.some(({ id }) => id === channelId.value)) return void list.reload({ quiet: true })
    channelId.value = ''
    const found = await finding.run(() => pickInviteChannel(known, countCodes))
    // A search that failed or was dropped has no value, and channelId then stays as it is.
    if (found && 'value' in found) channelId.value = found.value
  }
  watch(
    () => channels.load.value,
    (known) => known && settle(known),
  )
  /** Whoever chooses isn't overruled by the search for a likely one. */
  function choose(id: string) {
    finding.drop()
    channelId.value = id
  }

  // ---------- Codes ----------

  const size = ref<(typeof inviteCodeBatchSizes)[number]>(10)
  const generate = useAction(
    async (id: string, count: number) => {
      const { generatedCount } = await batchGenerateApplyInviteCodes({ channelId: id, count }, page.at)
      toastSuccess(`已批量生成 ${countOf(generatedCount, count)} 个邀请码`)
    },
    {
      ask: (id, count) => ({
        title: '批量生成邀请码',
        content: `确认为当前选中通道批量生成 ${count} 个新邀请码？`,
        highlights: [{ label: '报名通道', value: channels.nameOf(id) }],
      }),
      failed: '生成邀请码失败',
      reload: list.reload,
      unsure: '上次提交结果未确认，可能已经生成。',
    },
  )

  const copyUnused = useAction(
    () => {
      // Asks for the first 100 unused codes of the channel, whatever the keyword or state of the
      // list. With 130 unused codes, at most 100 are copied.
      const query = {
        activityId: page.activityId,
        channelId: channelId.value,
        isUse: '0',
        page: 1,
        limit: 100,
      }
      // Filled when the reply comes. The success message is a function for that reason: a plain
      // string would be built before the reply and would say 0.
      let codes: string[] = []
      const text = listApplyInviteCodes(query, page.at).then((reply) => {
        // Rows without a code vanish: 'A1', '' and 'B2' become two lines, and the message counts
        // 2.
        codes = rowsOf(reply.page?.list).flatMap((row) => toInviteCode(row).inviteCode || [])
        return codes.join('\n')
      })
      return copyText(text, () => `已复制 ${codes.length} 个未使用邀请码`, '当前通道暂无未使用的邀请码')
    },
    { failed: '拉取未使用邀请码失败' },
  )

  const remove = useAction(
    async ({ id }: ApplyInviteCode) => {
      await deleteApplyInviteCodes([id], page.at)
      toastSuccess('邀请码已删除')
    },
    {
      ask: ({ id, inviteCode }) => ({
        title: '删除未使用邀请码',
        content: `确定删除邀请码「${inviteCode || id}」？删除后不可恢复。`,
        tone: 'danger',
      }),
      failed: '删除邀请码失败',
      reload: list.reload,
    },
  )

  return reactive({
    ...useKeyword(filter, list.reload),
    channelId,
    filter,
    list,
    stats,
    size,
    choose,
    generate,
    copyUnused,
    remove,
    total: computed(() => {
      // Without a channel the total is 0 only if the channels are loaded and there are none; until
      // then it is undefined, meaning not known.
      if (!channelId.value) return channels.load.value?.length === 0 ? 0 : undefined
      // A channel total of 0 or none at all gives way to the count of the list, which may be
      // narrowed by the filter.
      return stats.value?.totalCount || list.count
    }),
  })
}
