/*
 * Edits the tabs of one hall, or those shared by all halls, as a draft beside what is stored.
 * `stored` holds both lists as last read, `scope` picks one of them, and `tabs` is the copy on
 * screen; any difference between copy and list counts as unsaved. Changes touch the copy alone
 * until a save, which checks it, reads the lists again, compares, writes and loads afresh.
 */
import { computed, reactive, ref } from 'vue'
import { isSame } from '@/components/formMerge.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useLoad } from '@/components/useLoad.ts'
import { batchSavePlaceLiveTabs, listPlaceLiveTabs } from '@/services/api/live.ts'
import { showHostToast, toastWarning } from '@/services/feedback.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { rowsOf } from '@/services/format/record.ts'
import {
  applyLiveTabPreset,
  isRepeatable,
  liveTabsFault,
  liveTabsPayload,
  newLiveTab,
  toLiveTab,
  type LiveTab,
} from './liveTabs.ts'
import type { Halls } from './useHalls.ts'

type Scope = 'place' | 'global'

/** The tabs of one hall, and those that all halls show. A save replaces the whole list of its scope. */
export function useLiveTabs({ page }: Halls, placeId: string) {
  const scope = ref<Scope>('place')
  const tabs = ref<LiveTab[]>([])

  const stored = useLoad(async () => {
    const { placeTabs, globalTabs } = await listPlaceLiveTabs(page.activityId, placeId, page.at)
    return { place: rowsOf(placeTabs).map(toLiveTab), global: rowsOf(globalTabs).map(toLiveTab) }
  })
  const listed = () => stored.value?.[scope.value] ?? []
  // Every tab is copied, since a name typed into a shared object would change the stored list as
  // well, and the draft would never look unsaved.
  const show = () => void (tabs.value = listed().map((tab) => ({ ...tab })))

  /** A hall without tabs of its own shows those of all. */
  function showUsual() {
    // The scope has to be settled before show() copies, because listed() depends on it. If both
    // lists are empty, it stays with the hall.
    if (scope.value === 'place' && !stored.value?.place.length && stored.value?.global.length)
      scope.value = 'global'
    show()
  }
  async function load() {
    // After a failed read nothing is copied, so the draft on screen survives.
    if (await stored.reload({ quiet: true })) showUsual()
  }
  useBackOnline(() => stored.state === 'failed', load)
  void load()

  // Until the first read has come there is nothing to compare with, so leaving asks no question.
  const mayDrop = useDraft(() => stored.value !== undefined && !isSame(tabs.value, listed()), {
    title: '放弃未保存的底部标签',
    content: '已调整的标签还没有保存。',
    cancelText: '继续调整',
  })
  async function turnTo(to: Scope) {
    // Asked while the old scope still holds: once `scope` has changed, the draft would be compared
    // with the wrong list.
    if (to === scope.value || !(await mayDrop())) return
    scope.value = to
    show()
  }

  // ---------- Changes ----------

  function toggle(type: number) {
    // A second press on type 4 takes the chat tab out again, while types 0 and 1 add one more each
    // time.
    const there = tabs.value.findIndex((tab) => tab.type === type)
    if (there >= 0 && !isRepeatable(type)) tabs.value.splice(there, 1)
    else tabs.value.push(newLiveTab(type))
  }
  function preset(types: readonly number[]) {
    tabs.value = applyLiveTabPreset(tabs.value, types)
    showHostToast('已套用预设组合，点击下方保存生效')
  }
  // Moving b in a, b, c by 1 takes it out and puts it at 2 of the shortened list, giving a, c, b.
  // The caller has to keep from + by inside the list, as splice counts a negative index from the
  // end.
  function move(from: number, by: 1 | -1) {
    const [moved] = tabs.value.splice(from, 1)
    tabs.value.splice(from + by, 0, moved!)
  }

  const save = useAction(
    async () => {
      const fault = liveTabsFault(tabs.value)
      if (fault) {
        toastWarning(fault)
        return false
      }
      // Taken before the reload, which replaces `stored`; afterwards the old list could no longer
      // be compared with the new one.
      const before = listed()
      if (!(await stored.reload({ quiet: true }))) throw stored.error
      // What is on screen stays, and the next press replaces the list
      if (!isSame(before, listed())) throw new Outdated('底部标签已有变动，请核对后再保存')
      const body = {
        activityId: page.activityId,
        placeId,
        scope: scope.value,
        tabs: liveTabsPayload(tabs.value),
      }
      await batchSavePlaceLiveTabs(body, page.at)
      toastSuccess('底部标签配置已保存生效')
      // New tabs were sent without an id, so the list is read back; the draft then equals what is
      // stored and no longer counts as unsaved.
      await load()
    },
    { failed: '保存底部标签配置失败，请重试', recheck: stored.reload },
  )

  return reactive({
    stored,
    load,
    scope,
    tabs,
    turnTo,
    mayDrop,
    toggle,
    preset,
    move,
    save,
    // Goes by place, as new tabs have no id to be found by.
    remove: (index: number) => void tabs.value.splice(index, 1),
    has: computed(() => new Set(tabs.value.map(({ type }) => type))),
  })
}

export type LiveTabs = ReturnType<typeof useLiveTabs>
