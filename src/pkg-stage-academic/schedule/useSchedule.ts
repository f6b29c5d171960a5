import { computed, reactive, ref, type Ref } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage, type PageState } from '@/components/page/usePage.ts'
import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { chooseAction, toastWarning } from '@/services/feedback.ts'
import { useAuthStore } from '@/stores/auth.ts'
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
  const auth = useAuthStore()
  const page = usePage({
    start: () => load(),
    show: () => load({ quiet: true }),
    pull: () => load(),
    reachBottom: () => lists.more(),
  })
  const may = (perm: 'core_schedule:agenda' | 'core_schedule:venue') =>
    computed(() => auth.canModule('core_schedule', perm, { activityId: page.activityId }))

  const lookups = useLookups(page)
  const lists = useAgendaLists(page, lookups)
  const conflicts = useConflicts(page)
  const style = useDisplayStyle(page)
  const place = () => lists.filter.placeId
  const importDoor = useImportDoor(page, place)
  const changes = useChangeLog(page, place)

  /** What a change of the agenda touches. Only the view on screen says when it couldn't be loaded. */
  const reload = (how?: { quiet: boolean }) => {
    const others = [lookups, conflicts.summary, changes.ofConference]
    return Promise.all([lists.reload(how), ...others.map((part) => part.reload({ quiet: true }))])
  }
  const load = (how?: { quiet: boolean }) =>
    Promise.all([reload(how), style.style.reload({ quiet: true }), importDoor.reload()])

  const desk: AgendaDesk = {
    ...{ page, lookups, lists },
    write: { lock: ref(false), reload: () => void reload({ quiet: true }) },
  }
  const editor = useItemEditor(desk)
  const topics = useTopicForm(desk, { made: editor.takeNewTopic })
  const places = usePlaceForms(desk, {
    made(id) {
      const asking = topics.form.value ?? editor.form.value
      if (asking) asking.placeId = id
    },
  })

  const mayEdit = may('core_schedule:agenda')
  /** From a line of the agenda, an expert's task or a conflict */
  function edit(itemId: string) {
    if (!mayEdit.value) return void toastWarning('当前账号仅有会场查看权限，暂无议程编辑权限')
    conflicts.opened = false
    editor.form.open(itemId)
  }

  const mayManagePlaces = may('core_schedule:venue')
  const chooseExport = useAgendaExports(page, lists, lookups)

  /** All that begins something, for those who may. */
  async function openMenu() {
    const entries = [
      mayEdit.value && {
        label: 'AI 识图 / 文档 / 文本批量导入',
        desc: '支持多图长图、PDF/Word/Excel、微信群文本智能拆解',
        icon: 'sparkles' as const,
        run: importDoor.open,
      },
      mayEdit.value && {
        label: '手动加插单条讲题',
        desc: '支持设置时间段及讲者/主持/讨论专家',
        icon: 'plus' as const,
        run: editor.add,
      },
      mayEdit.value && {
        label: '新建学术专题 / 时段板块',
        desc: '设置专题名称、时间及主席/主持/讨论角色',
        icon: 'layers' as const,
        run: () => topics.form.open(),
      },
      mayManagePlaces.value && {
        label: '新建分会场',
        desc: '如主会场、国际厅、第一分会场',
        icon: 'building' as const,
        run: places.add,
      },
      mayManagePlaces.value &&
        lookups.places.value?.length && {
          label: '编辑 / 删除已有分会场',
          desc: '修改名称、英文名、封面、线上会议号或删除分会场',
          icon: 'edit' as const,
          run: places.manage,
        },
      {
        label: '日程讲题改题版本台账',
        desc: '查看专家端与后台改题前后 Diff 对比及导出 Excel',
        icon: 'clock' as const,
        run: () => changes.open(),
      },
      {
        label: '日程导出（Word / Excel / 专家负责表）',
        desc: '按当前筛选条件一键导出标准 Word、分页 Word 与 Excel',
        icon: 'download' as const,
        run: chooseExport,
      },
      mayEdit.value && {
        label: '切换微官网前台日程风格',
        desc: `当前：${style.name ?? '–'}（支持经典 / 现代 / 新版）`,
        icon: 'palette' as const,
        run: () => void (style.opened = true),
      },
    ]
    const actions = entries.filter((entry) => typeof entry === 'object')
    const chosen = await chooseAction({ title: '日程快捷操作', actions })
    if (chosen !== null) void actions[chosen]!.run()
  }

  return reactive({
    ...{ page, lookups, lists, conflicts, style, importDoor, changes, editor, topics, places, load },
    actions: useItemActions(desk),
    ...{ mayEdit, mayManagePlaces, edit, openMenu, chooseExport },
    busy: desk.write.lock,
    openGuest(id: string) {
      conflicts.opened = false
      push(addressOf('pkg-stage-academic/guest-dossier/index', { activityId: page.activityId, id }))
    },
  })
}

export const { start: startSchedule, use: useSchedule } = sharedByPage(createSchedule)
