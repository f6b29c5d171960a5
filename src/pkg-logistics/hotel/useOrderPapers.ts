/*
 * Attaches two kinds of document to a hotel order: the electronic invoice, which is bound by its
 * address and file name, and a payment voucher, which is uploaded as a picture. Both reload the
 * desk's data through the same callback. The invoice can also be opened from here, under the name
 * stored with it.
 */
import { reactive } from 'vue'
import { useLibraryPick } from '@/components/media/useLibraryPick.ts'
import { useAction } from '@/components/useAction.ts'
import { useInvoiceFile } from '@/components/useInvoiceFile.ts'
import { chooseFiles, PICTURES } from '@/platform/files.ts'
import { shrinkPicture } from '@/platform/pictures.ts'
import { uploadHotelOrderCredit, uploadHotelOrderInvoice } from '@/services/api/hotelOrders.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { openAttachment } from '@/services/files.ts'
import { fileNameFromUrl } from '@/services/format/fileName.ts'
import type { HotelOrder } from '../lodging/hotelOrders.ts'
import type { HotelDesk } from './hotelDesk.ts'

/**
 * Without a stored name one is derived from the address, with a fixed name to fall back on.
 */
export const invoiceNameOf = ({ invoiceFileName, invoiceFileUrl }: HotelOrder) =>
  invoiceFileName || fileNameFromUrl(invoiceFileUrl, '电子发票.pdf')

/** The hotel's invoice, and the proof of a bank transfer. */
export function useOrderPapers({ page, reload }: HotelDesk) {
  const library = useLibraryPick(() => page.at)

  const invoice = useInvoiceFile({
    library,
    // The file already has an address by now, so this merely ties it to the order.
    async take({ url, name }, { id }: HotelOrder) {
      await uploadHotelOrderInvoice({ id, invoiceFileUrl: url, invoiceFileName: name }, page.at)
      toastSuccess('电子发票已绑定')
    },
    failed: '绑定电子发票失败',
    reload,
  })

  const addVoucher = useAction(
    async ({ id }: HotelOrder) => {
      const [picture] = await chooseFiles({ accept: PICTURES })
      // Choosing no picture ends the action before anything is uploaded or reported as a success.
      if (!picture) return false
      // The picture is shrunk before the upload, and a failure to do so counts as a failed upload.
      await uploadHotelOrderCredit(id, await shrinkPicture(picture), page.at)
      toastSuccess('付款凭证已上传')
    },
    { failed: '付款凭证上传失败', reload },
  )

  return reactive({
    library,
    invoice,
    addVoucher,
    openInvoice: (order: HotelOrder) =>
      openAttachment({ url: order.invoiceFileUrl, name: invoiceNameOf(order) }, page.at),
  })
}
