/** What is known of a record, in one line */
export const joined = (...facts: unknown[]) => facts.filter(Boolean).join(' · ')

/** Tells two guests of one name apart */
export const mobileAndUnit = ({ mobile, unit }: { mobile?: string; unit?: string }) =>
  `${mobile || '-'} · ${unit || '未填单位'}`
