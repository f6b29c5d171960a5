import type { Lamp } from '@/services/format/labels.ts'

/** Whether the books of a conference are closed: then nothing in them changes. */
export const bookStates = {
  open: { label: '待封账', tone: 'warn', on: { log: '未封账' } },
  locked: { label: '已封账', tone: 'danger' },
} as const satisfies Record<string, Lamp<'log'>>
