import { computed, reactive } from 'vue'
import { buildAuthorMailRecipients, buildReviewerMailRecipients } from './paperMail.ts'
import type { PaperMailing, PaperPage } from './usePaperPage.ts'

/** Who gets the mail: one for each address, be it the record's or typed. */
export function useMailRecipients(center: PaperPage, mailing: PaperMailing) {
  const { page } = center
  const { records, total = 0 } = mailing

  /** For records without an address; for a single record, in place of its own */
  const typed = reactive<Record<string, string>>({})
  const found = computed(() =>
    mailing.audience === 'paper'
      ? buildAuthorMailRecipients(mailing.records, page.name, typed)
      : buildReviewerMailRecipients(mailing.records, page.name, center.reviewUrl, typed),
  )

  /** A mail to one shows and changes their address itself. */
  const single = computed(() => (records.length === 1 ? found.value.addressees[0] : undefined))
  const address = computed({
    get: () => typed[single.value!.uid] ?? single.value!.email,
    set: (email) => (typed[single.value!.uid] = email),
  })

  return reactive({
    typed,
    found,
    rows: computed(() => found.value.validRows),
    single,
    address,
    count: records.length,
    /** The list was longer than what was handed over */
    listTotal: total > records.length ? total : 0,
  })
}
export type MailRecipients = ReturnType<typeof useMailRecipients>
