/*
 * Settles who gets a mail about a paper, which text suits the paper's status, and when a sending
 * task counts as ended. Rows pass through toPaper or toPaperReviewer first, so the recipients are
 * built from the same shapes as elsewhere in these cases.
 */
import { describe, expect, it } from 'vitest'
import {
  buildAuthorMailRecipients,
  buildReviewerMailRecipients,
  defaultMailSceneFor,
  fitsScene,
  isValidEmail,
  paperMailTemplate,
  toMailTask,
} from './paperMail.ts'
import { toPaper, toPaperReviewer } from './papers.ts'

const author = (email: string, fields: object = {}) => ({ name: email.split('@')[0], email, ...fields })

describe('the author who gets the mail', () => {
  const emailOf = (row: object) =>
    buildAuthorMailRecipients([toPaper({ id: 1, ...row })], '').validRows[0]?.email

  // The corresponding author comes before the first one, but only with a usable address. A
  // malformed address is passed over like an empty one, and the record's own firstAuthorEmail
  // serves when nobody in the list can be reached.
  it.each([
    [[author('a@x.example'), author('b@x.example', { isCorrespondingAuthor: 1 })], 'b@x.example'],
    [[author('a@x.example', { isFirstAuthor: 1 }), author('', { isCorrespondingAuthor: 1 })], 'a@x.example'],
    [[author('wrong', { isFirstAuthor: 1 }), author('b@x.example')], 'b@x.example'],
    [[author('', { isFirstAuthor: 1 })], 'first@x.example'],
    [[], 'first@x.example'],
  ])('%j: %s', (authorList, email) =>
    expect(emailOf({ authorList, firstAuthorEmail: 'first@x.example' })).toBe(email),
  )
})

// Addresses are compared without regard to case, so the second paper is shared with the first,
// whose spelling is kept.
it('an address gets one mail, about its first paper; the others are named', () => {
  const papers = [
    { id: 1, titleCn: '甲', firstAuthorEmail: 'A@x.example', firstAuthorName: '陈一诺' },
    { id: 2, titleCn: '乙', firstAuthorEmail: 'a@x.example' },
    { id: 3, titleCn: '丙' },
  ].map(toPaper)
  const found = buildAuthorMailRecipients(papers, '年会')
  expect(found.validRows).toMatchObject([
    { uid: '1', params: { paperTitle: '甲', name: '陈一诺', activityName: '年会' } },
  ])
  expect(found.sharedRecords.map(({ uid }) => uid)).toEqual(['2'])
  expect(found.missingRecords.map(({ uid }) => uid)).toEqual(['3'])

  // Typed addresses are keyed by the paper's id and trimmed before use.
  const filled = buildAuthorMailRecipients(papers, '年会', { 3: ' c@x.example ' })
  expect(filled.validRows.map(({ params }) => params.email)).toEqual(['A@x.example', 'c@x.example'])
  expect(filled.missingRecords).toHaveLength(1) // stays, so that it can be corrected
})

// Nothing assigned must read as 0 rather than as a blank or an assumed number.
it('a reviewer is told the real number of papers', () => {
  const idle = toPaperReviewer({ id: 7, name: '罗敬之', email: 'luo@x.example' })
  const [row] = buildReviewerMailRecipients([idle], '年会', 'https://x.example/').validRows
  expect(row).toMatchObject({ subText: '审稿专家（已分配 0 篇）', params: { assignedCount: '0' } })
})

it.each([
  ['published', 'PAPER_ACCEPT'],
  ['revision', 'PAPER_REVISION'],
  ['rejected', 'PAPER_REJECT'],
  ['under_review', 'PAPER_SUBMIT_CONFIRM'],
])('a paper that is %s calls for %s', (status, scene) => {
  const paper = toPaper({ status })
  expect(defaultMailSceneFor([paper])).toBe(scene)
  expect(fitsScene(scene, paper)).toBe(true)
  // The rejection text must fit no paper of another status.
  expect(fitsScene('PAPER_REJECT', paper)).toBe(status === 'rejected')
})

// Only 0 and 1 leave a task running; an unknown or absent status ends it, so nobody waits for it
// forever.
it('an unknown scene has the first text; unknown states of a task end it', () => {
  expect(paperMailTemplate('OTHER').code).toBe('PAPER_ACCEPT')
  expect([0, 1, 2, 3, 4, 9, undefined].map((status) => toMailTask({ status }).ended)).toEqual([
    false,
    false,
    true,
    true,
    true,
    true,
    true,
  ])
})

// Outer spaces are forgiven, inner ones are not. The part after the last dot needs more than one
// letter, and letters outside ASCII are refused.
it.each([
  [' a.b+c@x-y.example ', true],
  ['a@x.c', false],
  ['a b@x.example', false],
  ['a@b@x.example', false],
  ['张@x.example', false],
  ['', false],
])('%j is an address: %s', (text, valid) => expect(isValidEmail(text)).toBe(valid))
