/** Services and devices say "success" or a fault's name to developers: only Chinese words are for the user. */
export const forPeople = (said = '') => (/\p{Script=Han}/u.test(said) ? said : '')

/** What has to be put right first; empty when nothing has */
export const firstProblem = (problems: readonly (readonly [is: unknown, words: string])[]) =>
  problems.find(([is]) => is)?.[1] ?? ''
