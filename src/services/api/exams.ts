/*
 * Manages exams, their questions and their participants through three groups of endpoints, and
 * reads the options of a question or the answers of a participant. Queries and records pass
 * through as the caller built them, with no defaults or checks added here. The two statistics need
 * both an exam and a conference, and pass `once` along with the request.
 */
import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { once, read } from './options.ts'

// Exams and questionnaires, their questions, and what people answered

interface Rows {
  /**
   * Both are optional because rows may come paged or as a plain list; callers have to allow for
   * either, and for neither.
   */
  page?: PageResult<Row>
  list?: Row[]
}
/**
 * The rows may stand in one of three fields, and the choice among them is left to the caller.
 */
interface Answers {
  result?: Row[]
  list?: Row[]
  data?: Row[]
}

/**
 * Adds no page or limit; whatever paging is wanted has to be in `query`.
 */
export const listExams = (query: Params, at: At) => read<Rows>('/exam/exam/list', query, at)
export const getExam = (id: string, at: At) =>
  read<{ exam?: Row; data?: Row }>(p`/exam/exam/info/${id}`, undefined, at)
export const saveExam = (exam: Params, at: At) => apiPost('/exam/exam/save', exam, undefined, at)
export const updateExam = (exam: Params, at: At) => apiPost('/exam/exam/update', exam, undefined, at)
export const deleteExams = (ids: string[], at: At) => apiPost('/exam/exam/delete', ids, undefined, at)

/** `summary` counts all questions, where the server sends it. */
export const listExamQuestions = (query: Params, at: At) =>
  read<Rows & { summary?: Row }>('/exam/examquestion/list', query, at)
export const getExamQuestion = (id: string, at: At) =>
  read<{ examQuestion?: Row; data?: Row }>(p`/exam/examquestion/info/${id}`, undefined, at)
export const saveExamQuestion = (question: Params, at: At) =>
  apiPost('/exam/examquestion/save', question, undefined, at)
export const updateExamQuestion = (question: Params, at: At) =>
  apiPost('/exam/examquestion/update', question, undefined, at)
/**
 * Takes ids of questions, not of exams; the array itself is the body.
 */
export const deleteExamQuestions = (ids: string[], at: At) =>
  apiPost('/exam/examquestion/delete', ids, undefined, at)
export const findExamQuestionOptionsByQuestion = (questionId: string, at: At) =>
  read<Answers>(p`/exam/examquestionoption/findByQuestionId/${questionId}`, undefined, at)
export const getExamQuestionStats = (examId: string, activityId: string, at: At) =>
  read<Row>('/exam/examquestion/stats', { examId, activityId }, once, at)

export const listExamParticipants = (query: Params, at: At) =>
  read<Rows>('/exam/examactivityuser/list', query, at)
/**
 * The figures may stand under `stats`, under `data` or at the top level, which is why the type is
 * also a `Row` itself.
 */
export const getExamParticipantStats = (examId: string, activityId: string, at: At) =>
  read<{ stats?: Row; data?: Row } & Row>('/exam/examactivityuser/stats', { examId, activityId }, once, at)
/**
 * The path asks by ExamActivityUserId: the id is that of a row from `listExamParticipants`, not of
 * an exam.
 */
export const findExamAnswerOptionsByParticipant = (participantId: string, at: At) =>
  read<Answers>(p`/exam/examactivityuseroption/findByExamActivityUserId/${participantId}`, undefined, at)
export const updateExamParticipant = (change: Params, at: At) =>
  apiPost('/exam/examactivityuser/update', change, undefined, at)
export const deleteExamParticipants = (ids: string[], at: At) =>
  apiPost('/exam/examactivityuser/delete', ids, undefined, at)
/**
 * Returns an address instead of sending a request, and takes no `at`, unlike its neighbours.
 */
export const buildExamParticipantExportUrl = (filter: Params) =>
  buildApiUrl('/exam/examactivityuser/export', filter)
