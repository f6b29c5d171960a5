/*
 * Wraps the admin copilot's endpoints, one request to a call, and keeps no state in between.
 * Polling and stopping address a chat by `runId`; confirming, cancelling and rolling back address
 * a change by `changesetId`, so the caller has to hold on to these ids. `at` is optional
 * throughout and goes last into the request helper.
 */
import { apiUpload } from '../files.ts'
import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type Params } from '../request.ts'
import { exactTenant, once, read, silent } from './options.ts'

// The copilot and its morning briefing

export const startCopilotChat = (data: Params, at?: At) =>
  apiPost<{ data?: Row }>('/ai/admin/copilot/chat/start', data, undefined, at)
/**
 * The caller keeps the position: pollCopilotChat('r1', 12) sends `afterSeq` 12, but
 * pollCopilotChat('r1') sends 0 again.
 */
export const pollCopilotChat = (runId: string, afterSeq = 0, at?: At) =>
  read<{ data?: Row }>('/ai/admin/copilot/chat/poll', { runId, afterSeq }, once, at)
export const stopCopilotChat = (runId: string, at?: At) =>
  apiPost('/ai/admin/copilot/chat/stop', { runId }, undefined, silent, at)

/**
 * Needs `planHash` beside the id, while cancel and rollback send the id alone. The hash isn't
 * computed here; the caller has to bring it.
 */
export const confirmCopilotChangeset = (changesetId: string, planHash: string, at?: At) =>
  apiPost('/ai/admin/copilot/confirm', { changesetId, planHash }, undefined, at)
export const cancelCopilotChangeset = (changesetId: string, at?: At) =>
  apiPost('/ai/admin/copilot/cancel', { changesetId }, undefined, at)
export const rollbackCopilotChangeset = (changesetId: string, at?: At) =>
  apiPost('/ai/admin/copilot/rollback', { changesetId }, undefined, at)

export const getCopilotCurrentSession = (activityId?: string, at?: At) =>
  read<{ data?: Row }>('/ai/admin/copilot/session/current', { activityId }, at)
/**
 * `activityId` travels apart from the body, which stays an empty object.
 */
export const newCopilotSession = (activityId?: string, at?: At) =>
  apiPost<{ data?: Row }>('/ai/admin/copilot/session/new', {}, { activityId }, at)
export const listCopilotSessions = (activityId?: string, at?: At) =>
  read<{ data?: Row[] }>('/ai/admin/copilot/session/list', { activityId }, at)
export const listCopilotSessionMessages = (sessionId: string, at?: At) =>
  read<{ data?: Row }>(p`/ai/admin/copilot/session/${sessionId}/messages`, undefined, at)

/**
 * Both answer fields are `unknown`, so the caller has to check their type before use.
 */
export const recognizeCopilotVoice = (file: File, at?: At) =>
  apiUpload<{ data?: unknown; text?: unknown }>(
    '/ai/admin/copilot/voice/recognize',
    file,
    undefined,
    undefined,
    at,
  )
/**
 * Passes `at` through `exactTenant`, unlike the voice upload above.
 */
export const uploadCopilotAttachment = (file: File, at?: At) =>
  apiUpload<{ data?: Row }>(
    '/ai/admin/copilot/attachment/upload',
    file,
    undefined,
    undefined,
    exactTenant(at),
  )

export const getCopilotBriefingToday = (at?: At) =>
  read<{ data?: Row }>('/ai/admin/copilot/briefing/today', undefined, at)
/** Rate limited: nothing was scanned again, and the latest results hold. */
export const refreshBriefing = (at?: At) =>
  apiPost<{ rateLimited?: boolean }>('/ai/admin/copilot/briefing/refresh', {}, undefined, at)

/**
 * Resolving and snoozing are one request that differs in `mode`; it isn't exported, so callers
 * choose through the two functions below.
 */
const dismissBriefingAlert = (fingerprint: string, mode: 'resolve' | 'snooze', at?: At) =>
  apiPost('/ai/admin/copilot/briefing/alerts/dismiss', { fingerprint, mode }, undefined, at)
export const resolveBriefingAlert = (fingerprint: string, at?: At) =>
  dismissBriefingAlert(fingerprint, 'resolve', at)
export const snoozeBriefingAlert = (fingerprint: string, at?: At) =>
  dismissBriefingAlert(fingerprint, 'snooze', at)
