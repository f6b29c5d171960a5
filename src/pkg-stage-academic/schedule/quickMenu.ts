/*
 * Builds the quick actions of the agenda page from the rights and data that `schedule` holds, then
 * lets the user choose one. Each entry only points to an action of `schedule` or of one of its
 * parts.
 */
import { chooseDeed, type Deed } from '@/services/feedback.ts'
import type { Schedule } from './useSchedule.ts'

function entriesFor(schedule: Schedule): Deed[] {
  const { importDoor, editor, topics, places, changes, style, lookups } = schedule
  const ofAgenda: Deed[] = [
    {
      label: 'AI 识图 / 文档 / 文本批量导入',
      desc: '支持多图长图、PDF/Word/Excel、微信群文本智能拆解',
      icon: 'sparkles',
      run: importDoor.open,
    },
    {
      label: '手动加插单条讲题',
      desc: '支持设置时间段及讲者/主持/讨论专家',
      icon: 'plus',
      run: editor.add,
    },
    {
      label: '新建学术专题 / 时段板块',
      desc: '设置专题名称、时间及主席/主持/讨论角色',
      icon: 'layers',
      run: () => topics.form.open(),
    },
  ]
  // The order counts: the entry that creates a hall must stay first, because the slice below cuts
  // from the end.
  const ofPlaces: Deed[] = [
    {
      label: '新建分会场',
      desc: '如主会场、国际厅、第一分会场',
      icon: 'building',
      run: places.add,
    },
    {
      label: '编辑 / 删除已有分会场',
      desc: '修改名称、英文名、封面、线上会议号或删除分会场',
      icon: 'edit',
      run: places.manage,
    },
  ]
  const forAll: Deed[] = [
    {
      label: '日程讲题改题版本台账',
      desc: '查看专家端与后台改题前后 Diff 对比及导出 Excel',
      icon: 'clock',
      run: () => changes.open(),
    },
    {
      label: '日程导出（Word / Excel / 专家负责表）',
      desc: '按当前筛选条件一键导出标准 Word、分页 Word 与 Excel',
      icon: 'download',
      run: schedule.chooseExport,
    },
  ]
  // The text is composed whenever the menu opens, so it names the style of that moment.
  const ofSite: Deed = {
    label: '切换微官网前台日程风格',
    desc: `当前：${style.name ?? '–'}（支持经典 / 现代 / 新版）`,
    icon: 'palette',
    run: schedule.openStyle,
  }
  // While no halls are loaded, `slice(0, 1)` leaves out editing and deleting, which would have
  // nothing to work on.
  return [
    ...(schedule.mayEdit ? ofAgenda : []),
    ...(schedule.mayManagePlaces ? ofPlaces.slice(0, lookups.places.value?.length ? 2 : 1) : []),
    ...forAll,
    ...(schedule.mayEdit ? [ofSite] : []),
  ]
}

/** All that begins something, for those who may. */
export const openQuickMenu = (schedule: Schedule) =>
  chooseDeed({ title: '日程快捷操作', actions: entriesFor(schedule) })
