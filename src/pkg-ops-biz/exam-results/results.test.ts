/*
 * Checks how replies of differing shape become the figures of the results page: the participant
 * totals on one side, the question statistics on the other. Both conversions are called directly
 * with made-up rows.
 */
import { expect, it } from 'vitest'
import { toExamParticipantStats } from './participantStats.ts'
import { normalizeQuestionStats } from './questionStats.ts'

// The rate is missing, null, empty, a fraction or a percentage, and comes out as 80 each time: 8
// passed of 12 less 2 voided.
it.each([undefined, null, '', 0.8, 80])('voided attempts are no part of the pass rate: %s', (passRate) => {
  const stats = toExamParticipantStats({ totalCount: 12, cancelCount: 2, passCount: 8, passRate })
  expect(stats).toMatchObject({ passRate: 80, average: null })
})

it('counts who handed in a questionnaire, where the server doesn’t', () => {
  const row = { commitCount: 0, totalCount: 10, uncommittedCount: 3, cancelCount: 2 }
  expect(toExamParticipantStats(row).submitted).toBe(5)
})

/**
 * Uses the less usual field names, with a lower-case letter, an option key that is no letter, and
 * a blank sample that must vanish.
 */
const question = {
  id: 5,
  questionName: '<img src="x">',
  questionType: 1,
  correctAnswer: 'b',
  answerCount: 4,
  correctCount: 3,
  optionStats: [
    { optionId: 'opt-77', selectCount: 1, isCorrect: '0' },
    { label: 'b', count: 3, ratio: 0.75 },
  ],
  fillAnswers: ['QRS', { value: ' ', count: 2 }],
}
it.each([
  ['beside the code', { list: [question] }],
  ['as data', { data: [question] }],
  ['within data', { data: { questions: [question] } }],
])('reads the figures of questions that stand %s', (_where, reply) => {
  const { attempts, averageRate, questions } = normalizeQuestionStats(reply)
  // The reply names no overall attempts, so they come from the question's 4 answers; 3 right ones
  // make 75.
  expect([attempts, averageRate]).toEqual([4, 75])
  expect(questions[0]).toMatchObject({
    number: 1,
    stem: '[图文试题]',
    rate: 75,
    samples: [{ answer: 'QRS', percent: 25 }],
  })
  // The first option gets A by its place and 25 from 1 of 4. The second has no flag and is right
  // because its letter matches the answer 'b'.
  expect(questions[0]!.options).toEqual([
    { letter: 'A', count: 1, name: '选项 A', percent: 25, isCorrect: false },
    { letter: 'B', count: 3, name: '选项 B', percent: 75, isCorrect: true },
  ])
})
