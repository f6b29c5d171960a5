import { normalizeId } from '@/services/format/id.ts'
import { readMobile } from '@/services/format/mobile.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { expertTypes } from './expert.ts'
import { maskBankCard, maskIdCard } from './masks.ts'

/** Somebody whom an earlier conference of the account has invited. */
export type ArchiveGuest = ReturnType<typeof toArchiveGuest>

export const toArchiveGuest = (row: Row) => ({
  ...textsOf(row, 'name', 'mobile', 'unit', 'duties', 'email', 'avatar', 'content'),
  id: normalizeId(row.id),
  expertType: textOf(row.expertType) || expertTypes[0],
  hasBankCard: !!row.bank || row.hasBankCard === true,
  hasIdCard: !!row.idCard || row.hasIdCard === true,
  bankMask: maskBankCard(row.bank || row.bankMask),
  idCardMask: maskIdCard(row.idCard || row.idCardMask),
})

interface Person {
  name: string
  mobile: string
  unit: string
  duties: string
  expertType: string
}

/** A new expert, as far as every form asks. */
export interface ExpertDraft extends Person {
  /** Whose data were taken over, and what stood there before */
  archived?: { guest: ArchiveGuest; before: Person }
}

export const newExpertDraft = (): ExpertDraft => ({
  name: '',
  mobile: '',
  unit: '',
  duties: '',
  expertType: expertTypes[0],
})

/** Takes over what the archive knows. What an earlier pick has filled in goes first; what was typed stays. */
export function takeFromArchive(draft: ExpertDraft, guest: ArchiveGuest) {
  const fields = ['name', 'mobile', 'unit', 'duties', 'expertType'] as const
  const { archived } = draft
  for (const field of archived ? fields : [])
    if (draft[field] === archived!.guest[field]) draft[field] = archived!.before[field]
  const { name, mobile, unit, duties, expertType } = draft
  const known = fields.filter((field) => guest[field])
  for (const field of known) draft[field] = guest[field]
  if (!expertTypes.some((type) => type === guest.expertType)) draft.expertType = expertType
  draft.archived = { guest, before: { name, mobile, unit, duties, expertType } }
}

/** Whom the draft is still about: once the name is typed over, it's somebody else. */
export const archivedGuest = ({ name, archived }: ExpertDraft) =>
  archived?.guest.name === name.trim() ? archived.guest : undefined

/** What is sent for a new one. Empty texts are left out. */
export function newExpertBody(draft: ExpertDraft): Row {
  const person = textsOf({ ...draft, mobile: readMobile(draft.mobile) }, 'name', 'mobile', 'unit', 'duties')
  const { email, avatar, content } = archivedGuest(draft) ?? {} // no field shows these
  const texts = Object.entries({ ...person, email, avatar, content }).filter(([, text]) => text)
  return { ...Object.fromEntries(texts), expertType: draft.expertType }
}
