/** What is known of a record, in one line */
export const joined = (...facts: unknown[]) => facts.filter(Boolean).join(' · ')

/** Tells two guests of one name apart */
export const mobileAndUnit = ({ mobile, unit }: { mobile?: string; unit?: string }) =>
  `${mobile || '-'} · ${unit || '未填单位'}`

/** What a question is about, by name: "「早餐、午餐」"; of more than five, how many there are */
export const namesInQuestion = (names: readonly string[], unit: string) =>
  `「${names.slice(0, 5).join('、')}」${names.length > 5 ? `等 ${names.length} ${unit}` : ''}`
