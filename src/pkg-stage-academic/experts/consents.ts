import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** What speakers allow to be done with their lectures and slides, as they sign it on the way to the stage. */
export type StageConsentRecord = ReturnType<typeof toStageConsent>

/** A flag without a value forbids; one that was never sent doesn't. */
const isZero = (flag: unknown) => Number(flag) === 0

type Signature = 'handwritten' | 'electronic' | 'open'

const signatureOf = ({ signatureUrl, signedAt }: Row): Signature =>
  textOf(signatureUrl) ? 'handwritten' : textOf(signedAt) ? 'electronic' : 'open'

export const toStageConsent = (row: Row) => ({
  ...textsOf(row, 'guestName', 'guestMobile', 'scheduleTitle', 'remark', 'reviewerName'),
  ...textsOf(row, 'signedAt', 'signatureUrl'),
  signature: signatureOf(row),
  id: normalizeId(row.id),
  /** Empty: it holds for every hall */
  placeId: normalizeId(row.placeId),
  scheduleId: normalizeId(row.scheduleId),
  noLive: isZero(row.allowLive),
  noRecord: isZero(row.allowRecord),
  noDownload: isZero(row.allowDownload),
  /** Said outright: what isn't forbidden isn't yet allowed to be handed on */
  sharesSlides: isOne(row.allowDownload),
})

export const limits = [
  { flag: 'noLive', label: '禁直播', tone: 'danger' },
  { flag: 'noRecord', label: '禁录播', tone: 'danger' },
  { flag: 'noDownload', label: '禁外传', tone: 'warn' },
] as const

/** What is forbidden */
export const limitsOf = (consent: StageConsentRecord) => limits.filter(({ flag }) => consent[flag])

export const signatureLamps: Record<Signature, Lamp> = {
  handwritten: { label: '已手写签字', tone: 'ok' },
  electronic: { label: '已电子确认', tone: 'info' },
  open: { label: '待签字', tone: 'slate' },
}
