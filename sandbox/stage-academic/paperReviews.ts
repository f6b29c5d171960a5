/*
 * Holds the reviewers, the groups that tie them to paper categories, and the assignments of papers
 * to reviewers with their marks. All three are seeded with ids that refer to each other and to the
 * papers in papers.ts. New assignments come through assign, which skips unknown reviewers and
 * pairs that already exist.
 */
import { records, stamp } from '../core.ts'
import { attendees } from '../world.ts'

/** Who reviews the papers, and what they make of them. */
const ANNUAL = '1001'

export interface Reviewer {
  id: number
  activityId: string
  name: string
  organization: string
  specialty: string
  email: string
  phone: string
  password: string
  status: number
}

/**
 * Added to a guest's number this gives the reviewer's id, so KZ-21 is 9521.
 */
const REVIEWER = 9500
const specialties = ['心血管内科', '心脏外科', '重症医学', '影像诊断']

/** KZ-21 to KZ-43; the last one may not sign in. */
export const reviewers = records<Reviewer[]>(() =>
  attendees.value.slice(20, 43).map(({ contact, unit, mobile }, n) => ({
    id: REVIEWER + 21 + n,
    activityId: ANNUAL,
    name: contact,
    organization: unit,
    phone: mobile,
    email: `kz${21 + n}@yunshan.example`,
    specialty: specialties[n % specialties.length]!,
    password: 'demo-review',
    status: n === 22 ? 0 : 1,
  })),
)
/**
 * The first four reviewers, 9521 to 9524. The cast is needed because map loses the length of the
 * list.
 */
const [LUO, YUAN, LIANG, HAN] = [21, 22, 23, 24].map((n) => REVIEWER + n) as [number, number, number, number]

/** Reviewers of a topic; the third topic has none. */
export const groups = records(() =>
  [
    [911, LUO],
    [911, YUAN],
    [912, LIANG],
    [912, HAN],
  ].map(([categoryId, reviewerId], n) => ({ id: 941 + n, paperCallId: '901', categoryId, reviewerId })),
)

interface Assignment {
  id: number
  submissionId: number
  reviewerId: number
  status: 'pending' | 'completed'
  assignTime: string
  completeTime?: string
  /** Of ten each, in the order of the call's dimensions */
  marks?: number[]
  recommendation?: string
  comment?: string
}

/**
 * Finished reviews by paper id. They are all credited to LUO, so YUAN's assignments stay pending.
 */
const reviewed = {
  9008: {
    marks: [8, 9, 8, 7, 8],
    recommendation: 'accept',
    comment: '设计严谨，随访完整，建议补充亚组分析。',
  },
  9009: { marks: [6, 6, 7, 7, 5], recommendation: 'revise', comment: '样本量偏小，统计方法需要说明。' },
  9010: { marks: [9, 8, 9, 9, 9], recommendation: 'oral', comment: '' },
}

/**
 * Two assignments for each paper: 9008 gets 9600 and 9601, 9012 gets 9608 and 9609.
 */
export const assignments = records<Assignment[]>(() =>
  [9008, 9009, 9010, 9011, 9012].flatMap((submissionId, n) =>
    [LUO, YUAN].map((reviewerId, index): Assignment => {
      // False or undefined without a review; the spread below then adds nothing.
      const review = reviewerId === LUO && reviewed[submissionId as keyof typeof reviewed]
      return {
        id: 9600 + n * 2 + index,
        submissionId,
        reviewerId,
        status: review ? 'completed' : 'pending',
        assignTime: stamp(-6, '10:00:00'),
        ...(review && { ...review, completeTime: stamp(-2, `1${n}:30:00`) }),
      }
    }),
  ),
)

/**
 * Starts above the seeded ids, so new assignments can't clash with them.
 */
let lastAssignment = 9700
/** Whoever has the paper already isn't asked again. */
export function assign(submissionId: number, reviewerIds: readonly (string | number)[]) {
  // Ids may come as numbers or strings. Those that match no reviewer are dropped without an error.
  const known = reviewers.value.filter(({ id }) => reviewerIds.map(String).includes(String(id)))
  for (const { id: reviewerId } of known) {
    if (assignments.value.some((one) => one.submissionId === submissionId && one.reviewerId === reviewerId))
      continue
    assignments.value.push({
      id: ++lastAssignment,
      submissionId,
      reviewerId,
      status: 'pending',
      assignTime: stamp(),
    })
  }
}
