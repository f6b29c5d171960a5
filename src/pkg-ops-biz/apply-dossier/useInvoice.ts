/*
 * Binds an invoice file to the attendee and opens the one on record. `useInvoiceFile` gets the
 * media library as a source and hands the chosen file to `take`; `changed` is given as its reload.
 */
import { reactive } from 'vue'
import { useLibraryPick } from '@/components/media/useLibraryPick.ts'
import { useInvoiceFile } from '@/components/useInvoiceFile.ts'
import { uploadActivityUserInvoice } from '@/services/api/apply.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { openAttachment } from '@/services/files.ts'
import type { DossierState } from './useDossier.ts'

/** The attendee's electronic invoice. */
export function useInvoice({ page, record, changed }: DossierState) {
  const library = useLibraryPick(() => page.at)
  const file = useInvoiceFile({
    library,
    async take({ url, name }) {
      // The invoice belongs to the attendee, not the order, so this id is sent.
      const { attendeeId: id } = record.value!
      await uploadActivityUserInvoice({ id, invoiceFileUrl: url, invoiceFileName: name }, page.at)
      toastSuccess('电子发票已绑定')
    },
    failed: '绑定电子发票失败',
    cut: 32,
    reload: changed,
  })

  function open() {
    // Without a stored file name, a default one with a PDF ending is used.
    const { invoiceFileUrl: url, invoiceFileName } = record.value!.invoice
    return openAttachment({ url, name: invoiceFileName || '电子发票.pdf' }, page.at)
  }
  return reactive({ library, file, open })
}
