import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { readJson, removeText, writeJson } from '@/platform/storage.ts'
import { getAiImportCmsAgendaHint } from './api/agendaImport.ts'
import { normalizeId } from './format/id.ts'
import { rowsOf, textOf, textsOf, type Row } from './format/record.ts'
import type { At } from './request.ts'

/** The ways to the page where the AI reads an agenda: with files of the microsite, or back to a task under way. */

// ---------- Files of the microsite that hold an agenda ----------

export type CmsAgendaCandidate = ReturnType<typeof toCandidate>

const toCandidate = (row: Row) => ({
  cmsId: normalizeId(row.cmsId),
  title: textOf(row.title) || '微官网议程',
  /** "pdf", or a picture */
  fileType: textOf(row.fileType) || 'image',
  ...textsOf(row, 'fileUrl', 'updatedAt'),
})

const toCandidates = (rows: unknown) =>
  rowsOf(rows)
    .map(toCandidate)
    .filter(({ fileUrl }) => fileUrl)

export interface CmsAgendaHint {
  /** False too once somebody has dismissed it */
  shouldRemind: boolean
  reasonText: string
  /** What a dismissal names */
  fingerprint: string
  agendaCandidates: CmsAgendaCandidate[]
}

export async function readCmsAgendaHint(activityId: string, at: At): Promise<CmsAgendaHint> {
  const { data, result } = await getAiImportCmsAgendaHint(activityId, at)
  const hint = data ?? result ?? {}
  return {
    shouldRemind: hint.shouldRemind === true,
    ...textsOf(hint, 'reasonText', 'fingerprint'),
    agendaCandidates: toCandidates(hint.agendaCandidates),
  }
}

// ---------- To the import page ----------

const PRELOAD = 'kzn_ai_schedule_preload_v1'

interface ImportTarget {
  activityId: string
  placeId?: string
  /** A task under way, or waiting for its review */
  resumeTaskId?: string
}

/** Opens the import page. It begins with `files`, where there are any. */
export function openAgendaImport(target: ImportTarget, files: CmsAgendaCandidate[] = []) {
  const { activityId, placeId, resumeTaskId } = target
  if (files.length) writeJson(PRELOAD, { activityId, candidates: files, sourceTitle: '微官网议程海报' })
  push(addressOf('pkg-stage-academic/schedule/ai-import', { activityId, placeId, resumeTaskId }))
}

/** The files that the import page was opened with: once, and only for their own conference. */
export function takeAgendaPreload(activityId: string): CmsAgendaCandidate[] {
  const preload = Object(readJson(PRELOAD)) as Row
  removeText(PRELOAD)
  const meant = normalizeId(preload.activityId)
  return !meant || !activityId || meant === activityId ? toCandidates(preload.candidates) : []
}

// ---------- The task under way ----------

/** What this device remembers of a conference's import task, from its start until it is imported or given up. */
export interface AiAgendaActiveTask {
  taskId: string
  activityId: string
  /** What the user knows the source by */
  sourceLabel: string
  previewImageUrls: string[]
  /** ms since 1970 */
  startedAt: number
  /** As the server said it last */
  status: string
  progressMessage: string
}

const LASTS = 7_200_000 // two hours
const keyOfTask = (activityId: string) => `kzn_ai_schedule_active_task_${activityId}`

export function saveAiActiveTask(task: AiAgendaActiveTask) {
  if (task.activityId) writeJson(keyOfTask(task.activityId), task)
}

export function loadAiActiveTask(activityId: string): AiAgendaActiveTask | null {
  const task = activityId ? (readJson(keyOfTask(activityId)) as AiAgendaActiveTask | null) : null
  if (!task) return null
  if (task.taskId && Date.now() - (task.startedAt || 0) <= LASTS) return task
  clearAiActiveTask(activityId)
  return null
}

/** With a task's id, only that one is forgotten: a newer one may be under way. */
export function clearAiActiveTask(activityId: string, taskId?: string) {
  if (taskId && loadAiActiveTask(activityId)?.taskId !== taskId) return
  if (activityId) removeText(keyOfTask(activityId))
}

/** Says why nothing came of a task whose status is PARSE_FAILED. */
export const parseFailureText = (errorMessage: unknown) =>
  textOf(errorMessage) || '未能从素材中提取出有效议程，请尝试更清晰的原图或文档重试。'
