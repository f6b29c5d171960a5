export type { Tone } from '@/services/format/labels.ts'

/** A number that hasn't been loaded is a dash, not 0. */
export const figure = (value: string | number | null | undefined) => value ?? '–'

/** How many a list holds; a dash until it's known */
export const totalOf = (list: { count: number | undefined }) => figure(list.count)
