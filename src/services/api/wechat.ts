/*
 * Lists templates, followers and their tags, and sends template messages in batches. The template
 * list sorts by id, newest id first, unless the caller's query brings its own `sidx` or `order`,
 * because that is spread last.
 */
import type { Row } from '../format/record.ts'
import { apiPost, type At, type PageResult, type Params } from '../request.ts'
import { read, slow } from './options.ts'

// Template messages to the followers of a WeChat account

export const listWxMsgTemplates = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/manage/msgTemplate/list', { sidx: 'id', order: 'desc', ...query }, at)
/**
 * Sets its own limit of 30 seconds instead of taking `slow`.
 */
export const syncWxTemplates = (at: At) =>
  apiPost('/manage/msgTemplate/syncWxTemplate', {}, undefined, { timeout: 30_000 }, at)
export const sendWxTemplateMsgBatch = (data: Params, at: At) =>
  apiPost('/manage/msgTemplate/sendMsgBatch', data, undefined, slow, at)

export const listWxUserTags = (at: At) =>
  read<{ list?: Row[]; data?: Row[] }>('/manage/wxUserTags/list', undefined, at)
export const listWxUsers = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/manage/wxUser/list', query, at)
