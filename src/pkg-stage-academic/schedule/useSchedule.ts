/*
 * Puts the agenda page together. The lookups, conflicts and lists are made first and joined with
 * the write lock in a `desk`, on which the editor, the forms and the item actions then work, so
 * the order of creation matters. Data comes in through `load` when the page starts, shows again or
 * is pulled; after a write the desk's own `reload` fetches quietly.
 */
import { computed, reactive, ref, type Ref } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage, type PageState } from '@/components/page/usePage.ts'
import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { toastWarning } from '@/services/feedback.ts'
import { useAgendaLists, type AgendaLists } from './useAgendaLists.ts'
import { useAgendaExports } from './useAgendaExports.ts'
import { useChangeLog } from './useChangeLog.ts'
import { useConflicts } from './useConflicts.ts'
import { useDisplayStyle } from './useDisplayStyle.ts'
import { useImportDoor } from './useImportDoor.ts'
import { useItemActions } from './useItemActions.ts'
import { useItemEditor } from './useItemEditor.ts'
import { useLookups, type Lookups } from './useLookups.ts'
import { usePlaceForms } from './usePlaceForms.ts'
import { useTopicForm } from './useTopicForm.ts'

/** What the parts of the page work with. */
export interface AgendaDesk {
  page: PageState
  lookups: Lookups
  lists: AgendaLists
  /** One write at a time, and what follows it */
  write: { lock: Ref<boolean>; reload: () => void }
}

/** The agenda of a conference: joins its parts, and loads them. */
function createSchedule() {
  // `load` and `lists` are declared further down. The arrows look them up only when they run, so
  // these handlers must not be called before the setup has got that far.
  const page = usePage({
    start: () => load(),
    show: () => load({ quiet: true }),
    pull: () => load(),
    reachBottom: () => lists.more(),
  })

  const lookups = useLookups(page)
  const conflicts = useConflicts(page)
  const lists = useAgendaLists(page, lookups, conflicts)
  const style = useDisplayStyle(page)
  // A function, not a value: the import and the change log can read the hall chosen at the time
  // they ask.
  const place = () => lists.filter.placeId
  const importDoor = useImportDoor(page, place)
  const changes = useChangeLog(page, place)

  /** What a change of the agenda touches. Only the view on screen says when it couldn't be loaded. */
  const reload = (how?: { quiet: boolean }) => {
    const others = [lookups, conflicts.summary, changes.ofConference]
    return Promise.all([lists.reload(how), ...others.map((part) => part.reload({ quiet: true }))])
  }
  // Adds the display style and the import door, which a write to the agenda doesn't fetch again.
  const load = (how?: { quiet: boolean }) =>
    Promise.all([reload(how), style.style.reload({ quiet: true }), importDoor.reload()])

  // The lock is one ref for everything built on this desk, and the page sees it as `busy`.
  // `reload` returns nothing, so a write can't wait for the lists to come back.
  const desk: AgendaDesk = {
    page,
    lookups,
    lists,
    write: { lock: ref(false), reload: () => void reload({ quiet: true }) },
  }
  const editor = useItemEditor(desk)
  const topics = useTopicForm(desk, { made: editor.takeNewTopic })
  const places = usePlaceForms(desk, {
    made(id) {
      // A hall can be made from within another form. An open topic form gets its id before the
      // item editor does; with neither open, nothing is filled in.
      const asking = topics.form.value ?? editor.form.value
      if (asking) asking.placeId = id
    },
  })

  const mayEdit = computed(() => page.may('core_schedule:agenda'))
  /** From a line of the agenda, an expert's task or a conflict */
  function edit(itemId: string) {
    if (!mayEdit.value) return void toastWarning('当前账号仅有会场查看权限，暂无议程编辑权限')
    // The conflicts may be where the request came from, so they close before the editor opens.
    conflicts.opened = false
    editor.form.open(itemId)
  }

  return reactive({
    page,
    lookups,
    lists,
    conflicts,
    style,
    importDoor,
    changes,
    editor,
    topics,
    places,
    load,
    actions: useItemActions(desk),
    mayEdit,
    edit,
    mayManagePlaces: computed(() => page.may('core_schedule:venue')),
    chooseExport: useAgendaExports(page, lists, lookups),
    busy: desk.write.lock,
    openStyle() {
      if (mayEdit.value) style.opened = true
      else toastWarning('当前账号暂无议程编辑权限')
    },
    mayOpenGuests: computed(() => page.mayOpen('pkg-stage-academic/guest-dossier/index')),
    openGuest(id: string) {
      conflicts.opened = false
      push(addressOf('pkg-stage-academic/guest-dossier/index', { activityId: page.activityId, id }))
    },
  })
}

/**
 * Inferred from what the function returns, so a part added there is in the type without a second
 * declaration.
 */
export type Schedule = ReturnType<typeof createSchedule>
export const { start: startSchedule, use: useSchedule } = sharedByPage(createSchedule)
