/*
 * Checks the way of a paper from the call's rules through the form to the body that is sent, and
 * how reviewers' marks are grouped for display. The cases on sending matter most: untouched fields
 * must return unchanged, and a paper whose reply was lost must be recognised.
 */
import { expect, it } from 'vitest'
import {
  changesOf,
  isHandedIn,
  newAuthor,
  newPaper,
  paperBody,
  paperFault,
  paperRulesOf,
  toPaperForm,
} from './paperForm.ts'
import { toPaperCall } from './papers.ts'
import { groupScores, toReviewerMarks } from './reviews.ts'

// A limit of 100 words is raised to the minimum of 200. When no known type is named, all three are
// offered; otherwise they come in the order of the options, not that of the call.
it('takes from the call what authors may hand in', () => {
  const rulesOf = (call: object) => paperRulesOf(toPaperCall({ ...call }))
  expect(rulesOf({ maxWordCount: 100, submissionTypes: 'video' })).toMatchObject({ words: 200, size: 10 })
  expect(rulesOf({ submissionTypes: 'video' }).types).toHaveLength(3)
  expect(rulesOf({ submissionTypes: 'paper, Poster' }).types.map(({ value }) => value)).toEqual([
    'poster',
    'paper',
  ])
  expect(rulesOf({ allowedFileTypes: 'PDF, Docx' }).extensions).toEqual(['pdf', 'docx'])
})

/**
 * Without a call there is no category, so the cases below add one; title and author satisfy the
 * other checks.
 */
const whole = () => ({ ...newPaper(null), titleCn: '房颤随访', authorList: [newAuthor({ name: '甲' })] })
const file = { id: '', fileName: 'a.pdf', fileUrl: 'a', fileSize: 1, fileType: 'pdf' }

it.each([
  [{}, ''],
  [{ titleCn: ' ' }, '请填写论文中文标题'],
  [{ categoryId: '' }, '请选择主题分类'],
  [{ submissionType: 'poster' }, '壁报投稿请上传壁报文件或至少一个附件'],
  [{ submissionType: 'poster', attachmentList: [file] }, ''],
  [{ authorList: [newAuthor()] }, '请至少填写一位作者姓名'],
])('finds in %o what is wrong', (fields, fault) => {
  expect(paperFault({ ...whole(), categoryId: '1', ...fields }, ['临床研究'])).toBe(fault)
})

// Only the part after "?" differs in the first comparison, and addresses are compared without it;
// "b" is another file.
it('knows a paper again, though its files are signed anew', () => {
  const attachmentList = [{ ...file, fileUrl: 'a?1' }]
  const form = { ...whole(), attachmentList }
  expect(isHandedIn({ ...form, attachmentList: [{ ...file, fileUrl: 'a?2' }] }, form)).toBe(true)
  expect(isHandedIn({ ...form, attachmentList: [{ ...file, fileUrl: 'b?1' }] }, form)).toBe(false)
})

// The nameless first author is dropped, so the role passes to the next one, and orderBy is counted
// after the dropping.
it('sends named authors in their order, one of them first', () => {
  const authorList = [newAuthor({ isFirstAuthor: 1 }), newAuthor({ name: ' 乙 ' }), newAuthor({ name: '丙' })]
  const sent = changesOf({ ...whole(), authorList, posterDisplayOrder: '-5' }, new Set(Object.keys(whole())))
  expect(sent).toMatchObject({
    posterDisplayOrder: 0,
    authorList: [
      { name: '乙', isFirstAuthor: 1, orderBy: 0 },
      { name: '丙', isFirstAuthor: 0, orderBy: 1 },
    ],
  })
})

// The form holds conflictStatement only as a flag, so the text must come from the record. The
// status is not among the fields that paperBody keeps, hence its removal from the expectation.
it('gives back as it came what was not touched', () => {
  const record = {
    id: 7,
    titleCn: ' 甲 ',
    conflictStatement: '受资助',
    authorList: [{ id: 1 }],
    status: 'draft',
  }
  const form = { ...toPaperForm(record), titleCn: '乙' }
  const { status: _status, ...kept } = record
  expect(paperBody(record, changesOf(form, new Set(['titleCn'])))).toEqual({ ...kept, titleCn: '乙' })
})

// The list goes along although only the title was changed.
it('sends the first author of an older paper, which has no list of them', () => {
  const record = {
    id: 7,
    titleCn: '甲',
    authorList: [],
    firstAuthorName: '罗敬之',
    firstAuthorOrg: '云杉医院',
  }
  const authors = [{ name: '罗敬之', organization: '云杉医院', isFirstAuthor: 1 }]
  expect(paperBody(record, { titleCn: '乙' })).toMatchObject({ titleCn: '乙', authorList: authors })
})

// The line without a criterion adds its recommendation and comment but no mark, and a score of 0
// still counts as one. A reviewer without a name gets a general title.
it('puts a reviewer’s lines together, also the one that only says something', () => {
  const lines = [
    { assignmentId: 1, reviewerName: '罗敬之', criteriaId: 1, score: 8 },
    { assignmentId: 1, recommendation: 'accept', comment: '好' },
    { reviewerId: 2, criteriaId: 1, score: 0 },
  ]
  expect(groupScores(lines)).toMatchObject([
    { name: '罗敬之', recommendation: 'accept', comment: '好', marks: [{ score: '8' }] },
    { name: '评审专家', marks: [{ score: '0' }] },
  ])
})

// An 85 without a full mark rules out 10 as the scale, so the 8 beside it loses its assumed 10
// too. In the first call the 85 names its own 100, and the 8 keeps 10.
it('takes 10 for the full mark that a review doesn’t name, unless more was given', () => {
  const fullMarks = (...dimensionScores: object[]) =>
    toReviewerMarks({ dimensionScores }).marks.map(({ maxScore }) => maxScore)
  expect(fullMarks({ score: 8 }, { score: 85, maxScore: 100 })).toEqual(['10', '100'])
  expect(fullMarks({ score: 8 }, { score: 85 }, { score: 85, maxScore: 100 })).toEqual(['', '', '100'])
})
