/*
 * Gathers what the page of a conference's registration channels shows and does. The cards, the
 * filtered list and the figures are all computed from the loaded channels, so loading those again
 * brings everything up to date. Hiding, copying and removing share one lock, and like the editor
 * they announce a change by a page event instead of loading the list themselves. Recounting is
 * given the list's reload directly and doesn't use that lock.
 */
import { computed, reactive, ref } from 'vue'
import { usePage } from '@/components/page/usePage.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useChannels } from '@/components/useChannels.ts'
import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { findApplyChannelConfigByActivity } from '@/services/api/apply.ts'
import {
  copyChannelConfig,
  deleteChannelConfigs,
  reconcileChannelNumbers,
  updateChannelConfig,
} from '@/services/api/channels.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { countOf } from '@/services/format/record.ts'
import { onPageEvent, sendPageEvent } from '@/services/pageEvents.ts'
import { filterChannels, toChannelCard, type ChannelCard, type ChannelFilter } from './channelCards.ts'
import { useChannelEditor } from './useChannelEditor.ts'

const PROXY_APPLY = 'pkg-activity-setup/proxy-apply/index'

/** The channels by which people register for a conference: what they cost, who sees them, and how many came. */
export function useChannelDesk() {
  // reload is hoisted, but it reads page and channels, which are still unset here. It may run only
  // after both lines are done.
  const page = usePage({ start: reload, pull: reload })
  const channels = useChannels(page)
  const filter = ref<ChannelFilter>('all')
  const key = ref('')

  // toSorted works on a copy and leaves the loaded list as it came. Channels of equal weight keep
  // their order, and the cards stay undefined until something is loaded.
  const cards = computed(() =>
    channels.load.value
      ?.toSorted((a, b) => toNumberOr(a.paixu, 0) - toNumberOr(b.paixu, 0))
      .map(toChannelCard),
  )
  const shown = computed(() => filterChannels(cards.value ?? [], filter.value, key.value))
  // These cover all cards, whatever the filter and the key. Before the first load they are
  // undefined, which a page can tell from a true 0.
  const figures = computed(() => {
    const count = (is: (card: ChannelCard) => boolean) => cards.value?.filter(is).length
    return {
      all: cards.value?.length,
      shown: count(({ isShown }) => isShown),
      paid: count(({ isPaid }) => isPaid),
      registered: cards.value?.reduce((sum, { registered }) => sum + registered, 0),
    }
  })

  async function reload() {
    // Without a conference there is nothing to ask for, and the list stays as it is.
    if (page.activityId) await channels.load.reload()
  }
  // Somebody registered on another page: that may have filled a price stage
  onPageEvent('apply:order-updated', () => page.ready && channels.load.reload({ quiet: true }))

  /** This page hears it, too. */
  const tellOthers = () => sendPageEvent('apply:channels-updated')
  const editor = useChannelEditor({
    page,
    reload: tellOthers,
    // Three channels give 4: it's their number plus one, and their weights aren't looked at.
    nextPaixu: () => channels.list.length + 1,
  })

  // ---------- One of them ----------

  const lock = ref(false)
  // One lock for all three actions, so that busy covers whichever of them is running.
  const write = { lock, reload: tellOthers }

  const turn = useAction(
    async ({ id, pid, isShown }: ChannelCard) => {
      const { activityId, at } = page
      // Sends just the flag and what identifies the channel, not the whole record as the editor
      // does. A shown channel gets 0, a hidden one 1.
      await updateChannelConfig({ id, activityId, pid: pid || null, isShow: Number(!isShown) }, at)
      toastSuccess(isShown ? '通道已隐藏' : '通道已启用')
    },
    {
      ask: ({ name, isShown }) => ({
        title: isShown ? '隐藏报名通道' : '启用报名通道',
        content: `确认${isShown ? '隐藏停用' : '启用并在前台显示'}「${name}」？`,
      }),
      failed: '操作失败，请稍后重试',
      ...write,
    },
  )

  const copy = useAction(
    async ({ id }: ChannelCard) => {
      await copyChannelConfig(id, page.at)
      toastSuccess('通道复制成功')
    },
    {
      ask: ({ name }) => ({
        title: '复制报名通道',
        content: `确定复制「${name}」（含报名表单与规则）？复制后的副本默认处于隐藏状态。`,
      }),
      failed: '复制报名通道失败',
      ...write,
    },
  )

  /** How many are registered is what the question is about: it asks for the channel as it is now. */
  async function askToRemove({ id, name }: ChannelCard): Promise<HostModalOptions> {
    // The card may be older than the latest registrations, and its count would make the warning
    // wrong.
    const { result = [] } = await findApplyChannelConfigByActivity(page.activityId, page.at)
    const now = result.find((one) => normalizeId(one.id) === id)
    // A channel that is gone gets no question at all, so nobody confirms the removal of something
    // already removed.
    if (!now) throw new Outdated(`「${name}」已被删除`)
    const count = countOf(now.currentNumber)
    return {
      title: '删除报名通道（不可恢复）',
      content: count
        ? `警告：通道「${name}」当前已有 ${count} 条有效报名记录，删除通道后不可恢复！确认继续删除？`
        : `确定永久删除报名通道「${name}」？删除后不可恢复。`,
      tone: 'danger',
    }
  }
  const remove = useAction(
    async ({ id }: ChannelCard) => {
      await deleteChannelConfigs([id], page.at)
      toastSuccess('报名通道已删除')
    },
    { ask: askToRemove, failed: '删除报名通道失败', ...write },
  )

  const recount = useAction(
    async () => {
      // An answer without a count is read as 0 and reported as nothing to correct.
      const { calibratedCount = 0 } = await reconcileChannelNumbers(page.activityId, page.at)
      toastSuccess(calibratedCount > 0 ? `已校准 ${calibratedCount} 个通道人数` : '所有通道人数均已准确')
    },
    { failed: '校准人数失败', reload: channels.load.reload },
  )

  // reactive unwraps the refs: users of the desk read and set filter and key without .value, while
  // the functions in here still need it.
  return reactive({
    page,
    channels,
    filter,
    key,
    cards,
    shown,
    figures,
    reload,
    editor,
    turn,
    copy,
    remove,
    recount,
    busy: lock,
    clear: () => ((key.value = ''), (filter.value = 'all')),
    mayRegister: computed(() => page.mayOpen(PROXY_APPLY)),
    /** Somebody else, on their behalf */
    register: (channelId?: string) =>
      push(addressOf(PROXY_APPLY, { activityId: page.activityId, channelId })),
  })
}
export type ChannelDesk = ReturnType<typeof useChannelDesk>
