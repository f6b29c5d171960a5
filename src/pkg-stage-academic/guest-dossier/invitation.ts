import { fileNameFromUrl } from '@/services/format/fileName.ts'
import { flagOf, textsOf, type Row } from '@/services/format/record.ts'

/** The electronic invitation that all experts of a conference see. */
export type InvitationConfig = ReturnType<typeof toInvitationConfig>

export const NOTICE = '官方盖章参会通知'

export const toInvitationConfig = (row: Row = {}) => ({
  guestInvitation: flagOf(row.guestInvitation),
  ...textsOf(row, 'invitationFileUrl', 'invitationFileName', 'invitationSealUrl'),
})

/** A name belongs to its file. */
export function invitationChange(form: InvitationConfig) {
  const change = toInvitationConfig(form)
  const { invitationFileUrl: url, invitationFileName: name } = change
  return { ...change, invitationFileName: url && (name || fileNameFromUrl(url, `${NOTICE}.pdf`)) }
}
