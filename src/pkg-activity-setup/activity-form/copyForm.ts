/*
 * Builds the form for copying a conference, checks it and turns it into a request. The module
 * switches lie flat in the form under the keys of activityCopyModules, and modulesWhere makes both
 * the defaults and the request from that table. The source's times are held apart from the
 * editable ones, so that a change of dates can be told afterwards.
 */
import { cleanFormId } from '@/services/format/id.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'
import { normalizeAppid } from '@/services/session.ts'
import { nameProblems } from './activityForm.ts'
import { checkActivitySchedule, defaultActivitySchedule } from './schedule.ts'
import { activityCopyModules } from './setupTables.ts'

/** What a copy is made of, and what it takes along. */
export type ActivityCopyForm = ReturnType<typeof makeActivityCopyForm>

type Module = (typeof activityCopyModules)[number]
export type CopyModules = Record<Module['key'], boolean>

export const modulesWhere = (isTaken: (module: Module) => boolean) =>
  Object.fromEntries(activityCopyModules.map((module) => [module.key, isTaken(module)])) as CopyModules

/** What most copies take */
export const usualModules = () => ({
  ...modulesWhere(({ group }) => group === 'core'),
  liveTabContentCopyMode: 'fixed_only',
})

/**
 * A nameless source leaves the new name empty, so the suffix never stands alone. The cut at 100
 * can eat into the suffix: of a 99-character name only the hyphen is added.
 */
export function makeActivityCopyForm(source: Row = {}) {
  const { name, startTime, endTime } = textsOf(source, 'name', 'startTime', 'endTime')
  const usual = defaultActivitySchedule()
  return {
    id: cleanFormId(source.id),
    sourceName: name,
    sourceStartTime: startTime,
    sourceEndTime: endTime,
    sourceAppid: normalizeAppid(source.appid),
    name: name && `${name}-复制`.slice(0, 100),
    adjustDateRange: true,
    startTime: startTime || usual.startTime,
    endTime: endTime || usual.endTime,
    ...usualModules(),
  }
}

export function validateCopyForm(form: ActivityCopyForm): string {
  if (!form.id) return '请先选择需要复制的源会议'
  const misnamed = firstProblem(nameProblems(form.name, '新会议名称'))
  return misnamed || (form.adjustDateRange ? checkActivitySchedule(form).error : '')
}

/** Without dates: a copy has those of its source until they are changed. */
export const buildCopyRequest = (form: ActivityCopyForm) => ({
  id: form.id,
  name: textOf(form.name),
  liveTabContentCopyMode: form.liveTabContentCopyMode,
  ...modulesWhere(({ key }) => form[key]),
})

/**
 * Compared as text, not as moments. A source without times counts as changed even if nobody
 * touched the form, since defaults were filled in.
 */
export const needsNewDates = (form: ActivityCopyForm) =>
  form.adjustDateRange && (form.startTime !== form.sourceStartTime || form.endTime !== form.sourceEndTime)
