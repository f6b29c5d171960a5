import { readText, removeText, writeText } from '@/platform/storage.ts'

const DIRTY = 'kzn_activity_list_dirty'

/** Conferences have changed: the hall loads its list again, without filters that might hide them. */
export const markActivityListDirty = () => void writeText(DIRTY, '1')

/** Answers once. */
export function takeActivityListDirty(): boolean {
  const isDirty = readText(DIRTY) !== ''
  removeText(DIRTY)
  return isDirty
}
