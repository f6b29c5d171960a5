/*
 * Checks what is handed to the import page and what is remembered of a running task, using the
 * real storage and page modules.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { relaunch, topPage } from '@/platform/pages.ts'
import { loadAiActiveTask, openAgendaImport, saveAiActiveTask, takeAgendaPreload } from './agendaHandoff.ts'

const file = {
  cmsId: '9',
  title: '日程长图',
  fileType: 'image',
  fileUrl: 'https://a.example/1.png',
  updatedAt: '',
}

beforeEach(() => {
  relaunch('/pages/home/index')
  // Only Date is faked. At 9,000,000 ms, a task begun at 1,800,000 is exactly two hours old and
  // still counts; one millisecond older is too old.
  vi.useFakeTimers({ now: 9_000_000, toFake: ['Date'] })
})
afterEach(() => {
  vi.useRealTimers()
  localStorage.clear()
})

it('takes files along once, and only to their own conference', () => {
  const arrive = (activityId: string) => {
    openAgendaImport({ activityId: '1001', placeId: '7' }, [file])
    // The first take removes the files even when the conference doesn't match, so the second finds
    // nothing.
    return [takeAgendaPreload(activityId), takeAgendaPreload(activityId)]
  }
  expect(arrive('1001')).toEqual([[file], []])
  expect(arrive('1002')).toEqual([[], []])
  expect(topPage.value).toMatchObject({ query: { activityId: '1001', placeId: '7' } })
})

it.each([
  ['t1', 1_800_000, true],
  ['t1', 1_799_999, false],
  ['', 8_999_999, false],
])('remembers task "%s" of %i: %s', (taskId, startedAt, known) => {
  const task = { taskId, activityId: '1001', sourceLabel: '', previewImageUrls: [], startedAt }
  saveAiActiveTask({ ...task, status: 'PARSING', progressMessage: '' })
  expect(loadAiActiveTask('1001') !== null).toBe(known)
  // Loading a stale task also deletes it.
  expect(localStorage.length).toBe(known ? 1 : 0)
})
