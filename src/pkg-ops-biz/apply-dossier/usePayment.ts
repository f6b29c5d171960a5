/*
 * Holds two actions on an order's payment: uploading a transfer voucher and syncing with WeChat
 * Pay. They share the dossier's lock and reload the record through `changed`.
 */
import { reactive, toRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { chooseFiles, PICTURES } from '@/platform/files.ts'
import { shrinkPicture } from '@/platform/pictures.ts'
import { syncApplyOrderWechatPay, uploadApplyOrderCredit } from '@/services/api/apply.ts'
import { toastSuccess } from '@/services/feedback.ts'
import type { DossierState } from './useDossier.ts'

/** What proves that the order was paid: a transfer voucher, or what WeChat knows. */
export function usePayment(dossier: DossierState) {
  const { page } = dossier
  const shared = { lock: toRef(dossier, 'busy'), reload: dossier.changed }
  // Read at each use, as a reload replaces the record.
  const order = () => dossier.record.value!.order

  const addVoucher = useAction(
    async () => {
      const [picture] = await chooseFiles({ accept: PICTURES })
      // Closing the picker without a choice ends here, before the upload and its success message.
      if (!picture) return false
      await uploadApplyOrderCredit(order().id, await shrinkPicture(picture), page.at)
      toastSuccess('转账凭证已上传')
    },
    { failed: '转账凭证上传失败', cut: 32, ...shared },
  )

  const sync = useAction(
    async () => {
      const { id, orderSn } = order()
      // An empty order number is sent as undefined, so the request doesn't carry a blank one.
      await syncApplyOrderWechatPay({ id, orderSn: orderSn || undefined }, page.at)
      toastSuccess('已同步微信支付状态')
    },
    { failed: '同步微信支付失败', ...shared },
  )

  return reactive({ addVoucher, sync })
}
