/** What is known of a record, in one line */
export const joined = (...facts: unknown[]) => facts.filter(Boolean).join(' · ')
