/*
 * Turns a text, web addresses or an uploaded document into an agenda by way of a task on the
 * server. Each way of creating a task is typed to answer with a `taskId`, which the parse, status,
 * task, match, revalidate, confirm and delete calls then put in their path. The preview comes back
 * with the task and is passed in again to be matched, revalidated or confirmed, so the caller has
 * to hold it in between. No state is kept here, and no order of calls is enforced.
 */
import { chooseAndUpload } from '../files.ts'
import type { Row } from '../format/record.ts'
import { apiPost, optionsOf, p, type At, type Params } from '../request.ts'
import { once, read, silent, slow } from './options.ts'

/**
 * Shared by starting the parse and fetching the task, which so get twice the 15_000 of a status
 * request.
 */
const patient = { timeout: 30_000 }

// The AI reads an agenda from texts, pictures or pages

interface AiImportCapability {
  modelName?: string
  /** Unless it's false, the AI reads pictures */
  visionSupported?: boolean
  /** Says why it doesn't */
  imageHint?: string
}
export const getAiImportCapability = (at: At) =>
  apiPost<{ result?: AiImportCapability }>(
    '/place/placeactivitytopicschedule/aiImport/capability',
    {},
    undefined,
    silent,
    at,
  )
export const getAiImportCmsAgendaHint = (activityId: string, at: At) =>
  read<{ data?: Row; result?: Row }>(
    '/place/placeactivitytopicschedule/aiImport/cmsAgendaHint',
    { activityId },
    at,
  )
export const dismissAiImportCmsAgendaHint = (activityId: string, fingerprint: string, at: At) =>
  apiPost(
    '/place/placeactivitytopicschedule/aiImport/cmsAgendaHint/dismiss',
    { activityId, fingerprint },
    undefined,
    silent,
    at,
  )

/**
 * Both levels are optional, so check for a `taskId` before handing it to the calls below, which
 * want a plain string.
 */
type NewTask = { result?: { taskId?: string } }
export const createAiImportTextTask = (data: Params, at: At) =>
  apiPost<NewTask>('/place/placeactivitytopicschedule/aiImport/createTextTask', data, undefined, slow, at)
/**
 * The query is the third argument and the body stays empty, unlike the text and multi-URL calls,
 * whose data is the body.
 */
export const createAiImportUrlTask = (query: Params, at: At) =>
  apiPost<NewTask>('/place/placeactivitytopicschedule/aiImport/createUrlTask', {}, query, slow, at)
export const createAiImportMultiUrlTask = (data: Params, at: At) =>
  apiPost<NewTask>('/place/placeactivitytopicschedule/aiImport/createMultiUrlTask', data, undefined, slow, at)

/** The user chooses the document. Undefined: none chosen */
export async function createAiImportDocumentTask(formData: Record<string, string>, at: At) {
  // `allowNoUrl` is set because the reply is read for a task id, not for the address of a stored
  // file.
  const document = await chooseAndUpload({
    url: '/place/placeactivitytopicschedule/aiImport/createTask',
    extensions: ['pdf', 'doc', 'docx', 'xls', 'xlsx'],
    maxSizeMB: 30,
    allowNoUrl: true,
    formData,
    ...optionsOf(at),
  })
  // The reply is spread beside the name, such as `{ fileName: 'a.pdf', result: { taskId: '7' } }`.
  // It comes last, so a `fileName` of its own would win. The cast checks nothing at run time.
  return document && { fileName: document.fileName, ...(document.response as NewTask) }
}

export const parseAiImportTask = (taskId: string, at: At) =>
  apiPost(p`/place/placeactivitytopicschedule/aiImport/parse/${taskId}`, {}, undefined, patient, at)

interface AiImportTaskState {
  /** PENDING, PARSING, AWAITING_CONFIRM, COMPLETED or PARSE_FAILED */
  status?: string
  parseStage?: string
  progressMessage?: string
  progressLogs?: unknown[]
  errorMessage?: string
}
/**
 * A POST that only asks for the state, which `reads: true` tells the request layer.
 */
export const getAiImportTaskStatus = (taskId: string, at: At) =>
  apiPost<{ result?: AiImportTaskState }>(
    p`/place/placeactivitytopicschedule/aiImport/status/${taskId}`,
    {},
    undefined,
    silent,
    once,
    { timeout: 15_000, reads: true },
    at,
  )
export const getAiImportTask = (taskId: string, at: At) =>
  apiPost<{ result?: { sourceFileName?: string; preview?: Row } }>(
    p`/place/placeactivitytopicschedule/aiImport/task/${taskId}`,
    {},
    undefined,
    patient,
    at,
  )
export const matchAiImportPreview = (taskId: string, preview: Params, at: At) =>
  apiPost<{ result?: Row }>(
    p`/place/placeactivitytopicschedule/aiImport/matchPreview/${taskId}`,
    preview,
    undefined,
    slow,
    at,
  )
export const revalidateAiImportPreview = (taskId: string, preview: Params, at: At) =>
  apiPost<{ result?: Row }>(
    p`/place/placeactivitytopicschedule/aiImport/revalidate/${taskId}`,
    preview,
    undefined,
    slow,
    at,
  )
/**
 * Wraps the preview, while matching and revalidating send it bare as the body: `{ rows: [] }` goes
 * out as `{"preview":{"rows":[]}}`.
 */
export const confirmAiImport = (taskId: string, preview: Params, at: At) =>
  apiPost<{ result?: Row }>(
    p`/place/placeactivitytopicschedule/aiImport/confirm/${taskId}`,
    { preview },
    undefined,
    slow,
    at,
  )

export const listAiImportRecentTasks = (query: Params, at: At) =>
  apiPost<{ list?: Row[]; result?: Row[] }>(
    '/place/placeactivitytopicschedule/aiImport/recentTasks',
    {},
    query,
    silent,
    at,
  )
export const deleteAiImportTask = (taskId: string, at: At) =>
  apiPost(p`/place/placeactivitytopicschedule/aiImport/delete/${taskId}`, {}, undefined, at)
